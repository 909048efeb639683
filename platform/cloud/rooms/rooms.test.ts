import { connect } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { type FromRoom, type RoomClient, RoomPermission, type ToRoom } from '#common';
import { type Cloud, startCloud } from '#platform/cloud';

let cloud: Cloud;
beforeAll(async () => {
  cloud = await startCloud();
});
afterAll(() => cloud.stop());

type Answer<Type extends FromRoom['type']> = Extract<FromRoom, { type: Type }>;

/** Simulates a page that takes part in a shared board. */
class Participant {
  readonly heard: FromRoom[] = [];
  readonly socket: WebSocket;
  #read = 0;

  constructor(
    address = new URL('/rooms', cloud.settings.stages!.ohdev!.ZT_DRIVE_REDIRECT_URL),
    origin = address.origin,
  ) {
    this.socket = new WebSocket(String(address).replace('http', 'ws'), { origin });
    this.socket.on('message', (text) => this.heard.push(JSON.parse(String(text))));
    this.socket.on('error', () => {});
  }

  say(message: ToRoom): void {
    this.socket.send(JSON.stringify(message));
  }

  async opened(): Promise<void> {
    await expect.poll(() => this.socket.readyState).toBe(WebSocket.OPEN);
  }

  async join(author: string, more: object = {}): Promise<Answer<'welcome'>> {
    await this.opened();
    this.say({ type: 'join', name: author, author, ...more });
    return this.next('welcome');
  }

  /** Returns the next unread message of a type. */
  async next<Type extends FromRoom['type']>(type: Type): Promise<Answer<Type>> {
    const find = () => this.heard.findIndex((message, at) => at >= this.#read && message.type === type);
    await expect.poll(find).toBeGreaterThanOrEqual(0);
    this.#read = find() + 1;
    return this.heard[this.#read - 1] as Answer<Type>;
  }

  get clients(): readonly RoomClient[] {
    return (this.heard.findLast(({ type }) => type === 'clients') as Answer<'clients'>).clients;
  }

  steps(): unknown[] {
    return this.heard.flatMap((message) =>
      message.type === 'step' ? [message.step] : message.type === 'board' ? message.steps : [],
    );
  }
}

const step = (author: string, time: number) => ({ author, time, changes: [] });

test('whoever comes later gets the board and every step, and comes back without hearing them again', async () => {
  const ada = new Participant();
  const { code, wantsBoard } = await ada.join('ada');
  expect(wantsBoard).toBe(true);
  ada.say({ type: 'board', steps: [step('ada', 1)], upTo: 0 });
  ada.say({ type: 'step', step: step('ada', 2) });
  await ada.next('step');
  const ben = new Participant();
  const { pass, memory, id } = await ben.join('ben', { code: code.toLowerCase() });
  // Newer steps may overtake the board.
  await expect.poll(() => ben.steps().length).toBe(2);
  expect(new Set(ben.steps())).toEqual(new Set([step('ada', 1), step('ada', 2)]));
  ben.socket.terminate();
  ada.say({ type: 'step', step: step('ada', 3) });
  await ada.next('step');
  const again = new Participant();
  const back = await again.join('ben', { code, pass, seen: { memory, number: 2 } });
  await again.next('step');
  expect([back.id, again.steps()]).toEqual([id, [step('ada', 3)]]);
  expect(again.clients.map(({ name }) => name)).toEqual(['ada', 'ben']);
});

test('the host says who may draw, and nobody draws in another’s name', async () => {
  const [ada, ben] = [new Participant(), new Participant()];
  const { code } = await ada.join('ada');
  const { id } = await ben.join('ben', { code });
  ben.say({ type: 'step', step: step('ada', 1) });
  await ben.next('refused');
  ben.say({ type: 'permit', client: id, permission: RoomPermission.Host });
  ada.say({ type: 'permit', permission: RoomPermission.View });
  const { pass } = await ben.next('pass');
  ben.say({ type: 'step', step: step('ben', 2) });
  await ben.next('refused');
  ben.say({ type: 'board', steps: [step('ben', 3)], upTo: 0 });
  // A new page, with or without the old one's pass, has no more rights.
  for (const more of [{ pass }, {}]) {
    const other = new Participant();
    await other.join('ben', { code, ...more });
    other.say({ type: 'step', step: step('ben', 4) });
    await other.next('refused');
  }
  expect(ada.steps()).toEqual([]);
  ada.say({ type: 'end' });
  expect(await ada.next('ended')).toEqual({ type: 'ended', reason: 'closed' });
});

test('an older pass gives nothing back that the host has taken', async () => {
  const [ada, ben] = [new Participant(), new Participant()];
  const { code } = await ada.join('ada');
  const { id, pass } = await ben.join('ben', { code });
  ada.say({ type: 'permit', client: id, permission: RoomPermission.View });
  await ben.next('pass');
  const cem = new Participant();
  const { pass: away } = await cem.join('cem', { code });
  cem.socket.terminate();
  await expect.poll(() => ada.clients.length).toBe(2);
  ada.say({ type: 'permit', permission: RoomPermission.View });
  ada.say({ type: 'me', name: 'Ada' });
  await expect.poll(() => ada.clients[0]!.name).toBe('Ada');
  for (const [author, old] of Object.entries({ ben: pass, cem: away })) {
    const again = new Participant();
    await again.join(author, { code, pass: old });
    again.say({ type: 'step', step: step(author, 1) });
    await again.next('refused');
  }
});

test('what no page says ends the connection, and not the cloud', async () => {
  for (const more of [{ code: 5 }, { name: { toString: 1 } }, { author: { toString: 1 } }]) {
    const eve = new Participant();
    await eve.opened();
    eve.say({ type: 'join', name: 'eve', author: 'eve', ...more } as never);
    await expect.poll(() => eve.socket.readyState).toBe(WebSocket.CLOSED);
  }
  await new Participant().join('ada');
});

test('whoever goes without a word is gone for the others too', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  try {
    const [ada, ben, cem] = [new Participant(), new Participant(), new Participant()];
    const { code } = await ada.join('ada');
    await ben.join('ben', { code });
    await cem.join('cem', { code });
    await expect.poll(() => ada.clients.length).toBe(3);
    ben.socket.pause();
    for (let times = 0; times < 3; times++) {
      const asked = new Promise((resolve) => cem.socket.once('ping', resolve));
      vi.advanceTimersByTime(30_000);
      await asked;
      await wait(50);
      ada.say({ type: 'me', name: `Ada ${times}` });
      await expect.poll(() => ada.clients[0]!.name).toBe(`Ada ${times}`);
    }
    await expect.poll(() => ada.clients.map(({ name }) => name)).toEqual(['Ada 2', 'cem']);
  } finally {
    vi.useRealTimers();
  }
});

test('a new cloud knows its hosts again, and takes the board from them', async () => {
  const ada = new Participant();
  const { code, memory } = await ada.join('ada');
  ada.say({ type: 'permit', permission: RoomPermission.View });
  ada.say({ type: 'rules', rules: { isUnfollowingHostEnabled: false } });
  await ada.next('rules');
  const { pass } = await ada.next('pass');
  const forged = new Participant();
  await forged.opened();
  forged.say({ type: 'join', name: 'eve', author: 'eve', code: 'AAAAAA', pass });
  expect(await forged.next('ended')).toEqual({ type: 'ended', reason: 'no-such-room' });
  ada.say({ type: 'end' });
  await ada.next('ended');
  const again = new Participant();
  const back = await again.join('ada', { code, pass, seen: { memory, number: 0 } });
  expect(back).toMatchObject({ code, wantsBoard: true, rules: { isUnfollowingHostEnabled: false } });
  expect(again.clients).toMatchObject([{ permission: RoomPermission.Host, isOwner: true }]);
  const late = new Participant();
  await late.join('ben', { code });
  await expect.poll(() => late.clients.map(({ permission }) => permission)).toEqual([2, RoomPermission.View]);
});

test('pages of other sites get no connection', async () => {
  const stranger = new Participant(undefined, 'http://elsewhere.example');
  const [error] = await new Promise<[Error]>((resolve) => stranger.socket.once('error', (...args) => resolve(args)));
  expect(error.message).toContain('403');
});

test('a refused connection that is reset doesn’t end the cloud', async () => {
  const failed = vi.fn();
  process.on('uncaughtException', failed);
  onTestFinished(() => void process.off('uncaughtException', failed));
  const { host, hostname, port } = new URL(cloud.settings.stages!.ohdev!.ZT_DRIVE_REDIRECT_URL!);
  const socket = connect(Number(port), hostname);
  const headers = ['GET /rooms HTTP/1.1', `Host: ${host}`, 'Connection: Upgrade', 'Upgrade: websocket'];
  socket.write(`${headers.join('\r\n')}\r\n\r\n`);
  expect(String(await new Promise((resolve) => socket.once('data', resolve)))).toContain('403');
  socket.resetAndDestroy();
  await wait(100);
  expect(failed).not.toHaveBeenCalled();
});
