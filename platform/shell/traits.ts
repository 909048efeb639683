import type { WindowTraits } from './windows.ts';

export const defaultTraits: WindowTraits = {
  title: '',
  icon: undefined,
  opacity: 1,
  shadow: true,
  resizable: true,
  movable: true,
  minimizable: true,
  maximizable: true,
  fullScreenable: true,
  closable: true,
  focusable: true,
  skipTaskbar: false,
  clicks: 'taken',
  level: { name: 'normal', relative: 0 },
  visibleOnAllWorkspaces: false,
  visibleOnFullScreen: false,
  aspectRatio: 0,
  minimumSize: undefined,
  maximumSize: undefined,
  backgroundColor: '#ffffff',
};

export function pickTraits(from: Partial<WindowTraits>): Partial<WindowTraits> {
  const names = Object.keys(defaultTraits) as (keyof WindowTraits)[];
  // `undefined` is a value only where the default is one: it takes an icon or a limit away.
  const given = names.filter((name) => name in from && (from[name] !== undefined || defaultTraits[name] === undefined));
  return Object.fromEntries(given.map((name) => [name, from[name]]));
}
