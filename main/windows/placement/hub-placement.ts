import type { WindowPlacement } from '#hub/desktop';
import { DisplayTargeting } from './display-targeting.ts';
import { followDisplays } from './follow-displays.ts';
import { WindowPositioner } from './window-positioner.ts';

/** Places the widget hub's windows by the same rules as all others. */
export const hubPlacement: WindowPlacement = {
  targeting: DisplayTargeting.getInstance(),
  followDisplays,
  createPositioner: () => new WindowPositioner({ elevateWindow: true, keepPlace: true }),
};
