/**
 * Selects an element while it has the keyboard focus, never after a press of the pointer. The framework marks its own
 * elements with a class; the browser knows the rest.
 */
export const KEYBOARD_FOCUS = '&.Mui-focusVisible, &:focus-visible';

/** Hover looks belong behind this feature: a finger leaves them standing on a touch screen. */
export const CAN_HOVER = '@media (hover: hover)';
