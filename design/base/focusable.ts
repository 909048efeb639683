/** Selects the elements that can have the focus. Some of them may be disabled, or out of reach of the Tab key. */
export const FOCUSABLE = 'a[href], button, input, select, textarea, [tabindex]';
