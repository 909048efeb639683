/*
 * Describes two tools that share a label and an icon but open different windows, both through
 * openAfterClose. The second is a copy of the first with its own analytics name, placement and
 * launch, so a change to the first one's icon or label reaches both.
 */
import { WindowOpenTarget } from '#common';
import type { LauncherTool } from './launcher-tool.ts';
import { stroke, toolIcon } from './tool-icon.tsx';

export const doroviZiraz: LauncherTool = {
  labelKey: 'tool.doroviZiraz',
  analyticsName: 'Dorovi Ziraz',
  menuPlacement: 'menu-bar',
  icon: toolIcon({
    name: 'gauge',
    size: 36,
    radius: 8,
    stops: [
      [0, '#77B42D'],
      [1, '#00726B'],
    ],
    shadow: 0.05,
    clipped: false,
    glyph: (
      <>
        <path {...stroke} strokeWidth="2.4" d="M9.23 25.1A10.6 10.6 0 1 1 26.77 25.1" />
        <path {...stroke} strokeWidth="1.7" d="M12 19.2h1.2M13.7 14.7l.9.9M18 12.9v1.2M24 19.2h-1.2" />
        <path fill="currentColor" d="M16.33 19.9l6.3-6.3c.5-.5 1.2.1.9.7l-3.9 8a2.32 2.32 0 1 1-3.3-2.4z" />
      </>
    ),
  }),
  launch: (launcher) => launcher.openAfterClose(WindowOpenTarget.AMPLIRO),
};

/** The page for registering interest in the app. It has no tile of its own. */
export const doroviZirazPilot: LauncherTool = {
  ...doroviZiraz,
  analyticsName: 'Dorovi Ziraz Pilot',
  menuPlacement: 'none',
  // Replaces the copied launch. The spread must stay first, or it would overwrite this.
  launch: (launcher) => launcher.openAfterClose(WindowOpenTarget.AMPLIRO_PILOT),
};
