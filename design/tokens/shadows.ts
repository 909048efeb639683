import { QUILVANE_BLUE } from './colors.ts';

export const QUILVANE_NO_SHADOW = { boxShadow: 'none' };
export const QUILVANE_DROP_SHADOW = { boxShadow: '0px 4px 8px rgba(0, 0, 0, 0.25)' };

/** For hovered cards. */
export const RAISED_SHADOW = { boxShadow: '0px 8px 16px rgba(0, 0, 0, 0.25)' };
/** For menus that open above their anchor. */
export const UPWARD_SHADOW = { boxShadow: '0px -3px 12px rgba(0, 0, 0, 0.25)' };

/** The focus ring: 2 px around an element with the focus by keyboard. */
export const QUILVANE_FOCUS_SHADOW = { boxShadow: `0px 0px 0px 2px ${QUILVANE_BLUE}` };
