/** "direct": things go where the pointer is; "indirect": they move as the pointer does, wherever that is. */
export type OverlayInputMode = 'direct' | 'indirect';

/** What the teacher's hand is on. */
export type InteractionInput = 'pointer' | 'keyboard';
