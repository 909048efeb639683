import type { Level, LevelName } from './windows.ts';

export interface Stacked {
  readonly id: number;
  readonly level: Level;
  readonly parentId: number | undefined;
}

const ranks: Record<LevelName, number> = { normal: 0, floating: 1, 'screen-saver': 2 };

/**
 * Returns the stacking order of windows, the lowest first. `raised` is in the order in which they were last raised. A
 * window's level decides first, then its relative level. A child lies directly above its parent, unless its own level
 * is higher.
 */
export function stackOrder<Window extends Stacked>(raised: readonly Window[]): Window[] {
  const ids = new Map(raised.map((window) => [window.id, window]));
  const followers = new Map<number, Window[]>();
  const leaders: Window[] = [];
  for (const window of raised) {
    const parent = window.parentId === undefined ? undefined : ids.get(window.parentId);
    if (parent && compareLevels(window.level, parent.level) <= 0) {
      followers.set(parent.id, [...(followers.get(parent.id) ?? []), window]);
    } else {
      leaders.push(window);
    }
  }
  const withFollowers = (window: Window): Window[] => [
    window,
    ...(followers.get(window.id) ?? []).flatMap(withFollowers),
  ];
  const lastRaised = (window: Window): number =>
    Math.max(...withFollowers(window).map((member) => raised.indexOf(member)));
  return leaders
    .sort((one, other) => compareLevels(one.level, other.level) || lastRaised(one) - lastRaised(other))
    .flatMap(withFollowers);
}

function compareLevels(one: Level, other: Level): number {
  return ranks[one.name] - ranks[other.name] || one.relative - other.relative;
}
