import type { WindowPlacement } from '#hub/desktop';
import { DisplayTargeting } from './display-targeting.ts';
import { followDisplays } from './follow-displays.ts';
import { WindowPositioner } from './window-positioner.ts';

/** The widget hub's windows go where all others go. */
export const hubPlacement: WindowPlacement = {
  targeting: DisplayTargeting.getInstance(),
  followDisplays,
  createPositioner: () => new WindowPositioner({ elevateWindow: true, keepPlace: true }),
};
