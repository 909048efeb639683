/** "direct": objects move to the pointer; "indirect": objects move by the same distance as the pointer. */
export type OverlayInputMode = 'direct' | 'indirect';

/** The input device that the teacher uses. */
export type InteractionInput = 'pointer' | 'keyboard';
