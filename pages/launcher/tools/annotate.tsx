/*
 * Describes the tool that draws on the screen: its names, its icon, a check and its start. The
 * check, mayLaunch, comes first and needs the right to capture the screen; launch then records the
 * opening and lets the launcher do the rest.
 */
import { AnnotateLifecycleEvent, trackAnnotateEvent } from '../../annotate-events.ts';
import type { LauncherTool } from './launcher-tool.ts';
import { stroke, toolIcon } from './tool-icon.tsx';

export const annotate: LauncherTool = {
  labelKey: 'tool.annotate',
  analyticsName: 'Annotate',
  menuPlacement: 'menu-bar',
  icon: toolIcon({
    name: 'annotate',
    size: 36,
    radius: 8,
    stops: [
      [0, '#EF7C00'],
      [1, '#FF2B00'],
    ],
    shadow: 0.04,
    clipped: true,
    glyph: (
      <>
        <path
          {...stroke}
          strokeWidth="2.3"
          d="M17.5 8.3H12A3.7 3.7 0 0 0 8.3 12v12a3.7 3.7 0 0 0 3.7 3.7h12a3.7 3.7 0 0 0 3.7-3.7v-4.5"
        />
        <path
          {...stroke}
          strokeWidth="2"
          d="M12.3 22.6c1.1-3.3 3.2-5.4 4.4-4.7 1.3.8-1.3 3.7-.2 4.6 1 .8 2.6-.5 3.8-1.4"
        />
        <path
          fill="currentColor"
          d="M19.7 17.9l.5-2.6a1.5 1.5 0 0 1 .4-.8l6.6-6.6a2.05 2.05 0 0 1 2.9 2.9l-6.6 6.6a1.5 1.5 0 0 1-.8.4l-2.6.5a.35.35 0 0 1-.4-.4z"
        />
      </>
    ),
  }),
  async mayLaunch(launcher) {
    const isAllowed = await launcher.mayCaptureScreen();
    // Only a definite false shows the notice. Undefined, the answer outside the suite, shows none.
    if (isAllowed === false) launcher.tell({ about: 'no-screen-capture' });
    // Turns undefined into false, so an unknown answer doesn't start the tool either.
    return isAllowed === true;
  },
  launch: (launcher) => {
    trackAnnotateEvent(AnnotateLifecycleEvent.OPEN_ANNOTATE);
    return launcher.openAnnotate();
  },
};
