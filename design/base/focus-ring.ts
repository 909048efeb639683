/**
 * Matches an element while it has the focus by keyboard, not by pointer. The framework marks its own elements with a
 * class; for others the browser decides.
 */
export const KEYBOARD_FOCUS = '&.Mui-focusVisible, &:focus-visible';

/** Put hover styles inside this media query. On a touch screen they would stay after a tap. */
export const CAN_HOVER = '@media (hover: hover)';
