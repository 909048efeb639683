import type { DrawnDesktop, FromScreen } from '#platform/shell/wire';
import type { MenuEntry } from './menu.ts';
import { menuEntries } from './menu-entries.ts';

const sizes = [
  { width: 1280, height: 720 },
  { width: 1280, height: 800 },
  { width: 1920, height: 1080 },
  { width: 2560, height: 1440 },
  { width: 3840, height: 2160 },
];

/**
 * Returns a menu that simulates events around the suite: displays plugged in and out, another application, the lock,
 * the lid.
 */
export function desktopMenu(
  { displays, platform, devicesMenu = [] }: DrawnDesktop,
  tell: (message: FromScreen) => void,
  sleep: () => void,
): MenuEntry[] {
  return [
    ...displays.map(({ id, label, bounds }) => ({
      label: `${label} – ${sizeText(bounds)}`,
      submenu: [
        ...sizes.map((size) => ({
          label: sizeText(size),
          checked: size.width === bounds.width && size.height === bounds.height,
          run: () => tell({ type: 'displays', change: { kind: 'resize', id, size } }),
        })),
        { separator: true },
        {
          label: 'Remove this display',
          disabled: displays.length === 1,
          run: () => tell({ type: 'displays', change: { kind: 'remove', id } }),
        },
      ],
    })),
    {
      label: 'Add a display',
      submenu: sizes.map((size) => ({
        label: sizeText(size),
        run: () => tell({ type: 'displays', change: { kind: 'add', size } }),
      })),
    },
    ...menuEntries(devicesMenu, platform, (choice) => tell({ type: 'choose', choice })),
    { separator: true },
    { label: 'Open Notes', run: () => tell({ type: 'notes' }) },
    { separator: true },
    { label: 'Lock', run: () => tell({ type: 'power', event: 'lock-screen' }) },
    { label: 'Sleep', run: sleep },
  ];
}

function sizeText({ width, height }: { width: number; height: number }): string {
  return `${width} × ${height}`;
}
