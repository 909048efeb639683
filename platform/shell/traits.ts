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
  enabled: true,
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
  // `undefined` only counts as a value if the default is undefined too: it removes an icon or a size limit.
  const given = names.filter((name) => name in from && (from[name] !== undefined || defaultTraits[name] === undefined));
  return Object.fromEntries(given.map((name) => [name, from[name]]));
}
