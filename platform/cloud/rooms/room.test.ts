import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type FromRoom, RoomPermission } from '#common';
import type { Pass } from './pass.ts';
import { Room } from './room.ts';

beforeEach(() => {
  vi.useFakeTimers({ now: 0 });
});
afterEach(() => {
  vi.useRealTimers();
});

const minute = 60_000;

/** A room whose passes can be read, and a function with which somebody enters it. */
function openRoom(space = Number.POSITIVE_INFINITY) {
  const ended = vi.fn();
  const hasSpace = (length: number) => length <= space;
  const room = new Room({ code: 'ABCDEF', signPass: (pass) => JSON.stringify(pass), hasSpace, ended });
  const enter = (author: string, pass?: Pass) => {
    const heard: FromRoom[] = [];
    const connection = {
      send: (message: FromRoom) => void heard.push(message),
      sendSlowly: (messages: Iterable<FromRoom>) => void heard.push(...messages),
      close: () => {},
    };
    const isOpening = room.isEmpty && !pass;
    const member = room.enter(
      { type: 'join', name: author, author },
      { pass, cloudUserId: undefined, isOpening },
      connection,
    )!;
    const passes = () => heard.flatMap((message) => ('pass' in message ? (JSON.parse(message.pass) as Pass) : []));
    return { member, heard, passes, hasEnded: () => heard.some(({ type }) => type === 'ended') };
  };
  return { room, ended, enter };
}

test('a room ends an hour after its owner left, and tells those who are still there', () => {
  const { room, ended, enter } = openRoom();
  const ada = enter('ada');
  const ben = enter('ben');
  vi.advanceTimersByTime(300 * minute);
  room.leave(ada.member);
  vi.advanceTimersByTime(59 * minute);
  const again = enter('ada2', ada.passes().at(-1)!);
  vi.advanceTimersByTime(300 * minute);
  expect(ben.hasEnded()).toBe(false);
  room.leave(again.member);
  vi.advanceTimersByTime(59 * minute);
  expect(ben.hasEnded()).toBe(false);
  vi.advanceTimersByTime(minute);
  expect([ben.hasEnded(), ended.mock.calls.length, room.isEmpty]).toEqual([true, 1, true]);
});

test('a pass is valid for an hour, and renewed every ten minutes', () => {
  const { enter } = openRoom();
  const { passes } = enter('ada');
  vi.advanceTimersByTime(20 * minute);
  expect(passes().map(({ validUntil }) => validUntil / minute)).toEqual([60, 70, 80]);
});

test.each([
  ['the owner', true],
  ['a guest', false],
])('a board that is too large ends the sharing for %s', (_, isOwner) => {
  const { room, enter } = openRoom(10);
  const [ada, ben] = [enter('ada'), enter('ben')];
  const [sender, author] = isOwner ? [ada, 'ada'] : [ben, 'ben'];
  room.hear(sender.member, { type: 'steps', steps: [{ author, time: 1, changes: 'x'.repeat(11) }] });
  expect([ada.hasEnded(), ben.hasEnded()]).toEqual([isOwner, true]);
});

test('a page that reconnects before its old connection has ended is asked for its files again', () => {
  const { room, enter } = openRoom();
  const file = 'a'.repeat(32);
  const first = enter('ada');
  room.hear(first.member, { type: 'have', files: [file] });
  const again = enter('ada', first.passes().at(-1)!);
  room.hear(again.member, { type: 'have', files: [file] });
  expect(again.heard).toContainEqual({ type: 'file-wanted', file });
});

test('a board that comes back from a member who may only look meanwhile is refused, so that it stays the same', () => {
  const { room, enter } = openRoom();
  const [ada, ben] = [enter('ada'), enter('ben')];
  const again = enter('ben2', ben.passes().at(-1)!);
  room.hear(ada.member, { type: 'permit', permission: RoomPermission.View });
  room.hear(again.member, { type: 'bring', steps: [{ author: 'ben', time: 1, changes: '[]' }] });
  expect(again.heard).toContainEqual({ type: 'refused' });
  expect(ada.heard.some(({ type }) => type === 'steps')).toBe(false);
});
