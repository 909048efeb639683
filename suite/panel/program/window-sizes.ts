import type { MicroAppName, Size } from '#common';

/** The size that an app asks for its window, or its share of the full screen. */
export type Zoom = 'small' | 'medium' | 'large' | 'full';

const size = (width: number, height: number): Size => ({ width, height });

/** Window sizes by type of panel. The Spinner's page recognises the type by them. */
const spinner = {
  small: { small: size(185, 200), medium: size(277, 300), large: size(545, 568) },
  default: { small: size(280, 303), medium: size(420, 455), large: size(826, 861) },
  slotIn: { small: size(280, 303), medium: size(421, 455), large: size(827, 861) },
} as const;

const timer = { small: size(240, 280), medium: size(420, 460), large: size(832, 872) } as const;

export function sizeOf(app: MicroAppName, zoom: Exclude<Zoom, 'full'>, osVersion: string): Size {
  if (app === 'Timer') return timer[zoom];
  const family = ['31', '32'].includes(osVersion) ? 'slotIn' : osVersion < '28' ? 'small' : 'default';
  return spinner[family][zoom];
}

/** The editor for lists needs more room. */
export function editorSize(windowType: string): Size {
  return windowType === 'list' ? size(416, 640) : size(340, 600);
}
