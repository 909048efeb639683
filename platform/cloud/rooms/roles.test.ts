import { expect, test } from 'vitest';
import { RoomPermission } from '#common';
import { mayReopen, type Pass } from './pass.ts';
import { type Role, rolesAfter } from './roles.ts';

const { Edit, Host, View } = RoomPermission;
const names = { edits: Edit, looks: View, leads: Host, 'stands in': Host } as const;

/** Reads roles such as "ada* leads, ben edits". The star marks the owner. */
function read(text: string): Role[] {
  return text.split(', ').map((one) => {
    const [, name, star, what] = /^(\w+)(\*?) (.+)$/.exec(one)!;
    const permission = names[what as keyof typeof names];
    return { id: name!, permission, isOwner: star === '*', isDeputy: what === 'stands in' };
  });
}

function write(roles: readonly Role[]): string {
  const what = { [Edit]: 'edits', [View]: 'looks', [Host]: 'leads' };
  return roles
    .map(({ id, isOwner, isDeputy, permission }) => {
      return `${id}${isOwner ? '*' : ''} ${isDeputy ? 'stands in' : what[permission]}`;
    })
    .join(', ');
}

test.each([
  ['a guest comes', 'ada* leads', 'ben edits', 'ada* leads, ben edits'],
  ['a guest who led before comes back too late', 'ada* leads', 'ben leads', 'ada* leads, ben edits'],
  ['a guest who led before comes back in time', 'cem edits', 'ben leads', 'cem edits, ben leads'],
  ['the owner finds somebody who stood in for her', 'ben stands in', 'ada* edits', 'ben edits, ada* leads'],
  ['the owner led before, and so did a guest', 'ben leads', 'ada* leads', 'ben edits, ada* leads'],
  ['the owner had made another the host', 'ben leads', 'ada* edits', 'ben leads, ada* edits'],
  ['the owner finds no host', 'ben looks', 'ada* edits', 'ben looks, ada* leads'],
  ['the owner may always draw', 'ben leads', 'ada* looks', 'ben leads, ada* edits'],
  ['the owner comes with a second computer', 'ada* leads', 'pad* leads', 'ada* leads, pad* edits'],
])('%s', (_, others, newcomer, after) => {
  expect(write(rolesAfter.entering(read(others), read(newcomer)[0]!))).toBe(after);
});

test.each([
  ['another host leaves', 'ada* edits, ben leads, cem edits', 'ben', 'ada* leads, cem edits'],
  ['the owner leaves', 'ada* leads, ben edits', 'ada', 'ben edits'],
  ['a guest leaves', 'ada* edits, ben leads, cem edits', 'cem', 'ada* edits, ben leads'],
])('%s', (_, before, id, after) => {
  expect(write(rolesAfter.leaving(read(before), id))).toBe(after);
});

test.each([
  ['the host decides about a guest', 'ada* leads, ben edits', 'ben', 'ada* leads, ben edits'],
  ['the owner takes the role back', 'ada* edits, ben leads', 'ada', 'ada* leads, ben edits'],
  ['a guest stands in while there is no host', 'ben edits, cem edits', 'ben', 'ben stands in, cem edits'],
  ['but not one who may only look', 'ben looks, cem edits', 'ben', 'ben looks, cem edits'],
])('%s', (_, before, id, after) => {
  expect(write(rolesAfter.asking(read(before), id))).toBe(after);
});

test.each([
  ['all', 'ada* edits, ben leads, cem edits', 'ben', View, undefined, 'ada* edits, ben leads, cem looks'],
  ['one', 'ada* leads, ben edits, cem edits', 'ada', View, 'ben', 'ada* leads, ben looks, cem edits'],
  ['the owner', 'ada* edits, ben leads', 'ben', View, 'ada', 'ada* edits, ben leads'],
  ['herself', 'ada* leads, ben edits', 'ada', Edit, 'ada', 'ada* leads, ben edits'],
  ['a new host', 'ada* leads, ben looks', 'ada', Host, 'ben', 'ada* edits, ben leads'],
  ['a host who isn’t there', 'ada* leads, ben looks', 'ada', Host, 'eve', 'ada* leads, ben looks'],
  ['nobody, as a guest', 'ada* leads, ben edits', 'ben', Host, 'ben', 'ada* leads, ben edits'],
  ['nothing unknown', 'ada* leads, ben edits', 'ada', 7 as never, 'ben', 'ada* leads, ben edits'],
])('who may permit: %s', (_, before, by, permission, id, after) => {
  expect(write(rolesAfter.permitting(read(before), by, permission, id))).toBe(after);
});

const pass: Pass = { client: 'ben', permission: Edit, isOwner: false, validUntil: 1000 };
test.each([
  ['a valid pass reopens a lost room', pass, false, 999, true],
  ['an expired one doesn’t', pass, false, 1000, false],
  ['none reopens a room that was ended', pass, true, 999, false],
  ['a code alone doesn’t', undefined, false, 999, false],
])('%s', (_, shown, hasEnded, now, may) => expect(mayReopen(shown, hasEnded, now)).toBe(may));
