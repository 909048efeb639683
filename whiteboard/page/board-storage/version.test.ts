import { expect, test } from 'vitest';
import { includesVersion, joinVersions, type Version, withoutSuperseded } from './version.ts';

test('after random work on three computers, every change is in one of the listed boards', () => {
  let seed = 11;
  const random = (max: number) => {
    seed = (seed * 16807) % 2147483647;
    return seed % max;
  };
  for (let round = 0; round < 200; round++) {
    const boards: { version: Version }[] = [{ version: {} }, { version: {} }, { version: {} }];
    let changes: Version = {};
    for (let step = 1; step < 12; step++) {
      const at = random(3);
      const { version } = boards[at]!;
      const other = boards[random(3)]!.version;
      // Either open another board, if that loses nothing of one's own, or change one's own.
      if (random(2) === 0 && includesVersion(other, version)) boards[at] = { version: joinVersions(version, other) };
      else boards[at] = { version: { ...version, [`replica ${at}`]: step } };
      changes = joinVersions(changes, boards[at]!.version);
    }
    const listed = withoutSuperseded(boards);
    expect(listed.map(({ version }) => version).reduce(joinVersions, {})).toEqual(changes);
    for (const one of listed) {
      for (const other of listed) expect(one === other || !includesVersion(one.version, other.version)).toBe(true);
    }
  }
});
