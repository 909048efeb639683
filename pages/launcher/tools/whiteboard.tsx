/*
 * Describes a tool that opens in a window of its own, with no check before it and no label passed
 * on. The icon's gradient reaches its last colour at about 70% of the height and keeps it from
 * there down.
 */
import { WindowOpenTarget } from '#common';
import type { LauncherTool } from './launcher-tool.ts';
import { stroke, toolIcon } from './tool-icon.tsx';

export const whiteboard: LauncherTool = {
  labelKey: 'tool.zenthra',
  analyticsName: 'Dorideruzu',
  menuPlacement: 'menu-bar',
  icon: toolIcon({
    name: 'whiteboard',
    size: 36,
    radius: 8,
    stops: [
      [0, '#8E9DE4'],
      [0.700813, '#454E9E'],
    ],
    shadow: 0.05,
    clipped: false,
    glyph: (
      <path
        {...stroke}
        strokeWidth="3.5"
        d="M7.8 23.6C10.3 15.2 15.7 9 19.8 9.6c4.7.7 3.3 8.5-1.1 12.8-3.3 3.2-7.3 3.3-7.4.2-.1-3.4 5-5.5 9.3-4.5 3.2.7 4.7 3.4 7.8 3.9"
      />
    ),
  }),
  launch: (launcher) => launcher.openWindow(WindowOpenTarget.ZT),
};
