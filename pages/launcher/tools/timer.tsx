/*
 * Describes a tool that opens as a micro app. Its launch passes on the label, the name that the
 * teacher sees, along with the page. The glyph is made of lines only, so all of it takes its
 * colour from the stroke attributes.
 */
import { WindowOpenTarget } from '#common';
import type { LauncherTool } from './launcher-tool.ts';
import { stroke, toolIcon } from './tool-icon.tsx';

export const timer: LauncherTool = {
  labelKey: 'tool.timer',
  analyticsName: 'Timer',
  menuPlacement: 'menu-bar',
  icon: toolIcon({
    name: 'timer',
    size: 32,
    radius: 7.1111,
    stops: [
      [0, '#FF3800'],
      [1, '#F0389F'],
    ],
    shadow: 0.05,
    clipped: true,
    glyph: (
      <>
        <circle {...stroke} strokeWidth="2.2" cx="16" cy="17.7" r="7.7" />
        <path {...stroke} strokeWidth="2.2" d="M13.6 6.6h4.8M16 6.9v2.6M22.1 10.5l1.2-1.2M16 17.7l3.1-3.4" />
      </>
    ),
  }),
  launch: (launcher, label) => launcher.openMicroApp(WindowOpenTarget.TIMER, label),
};
