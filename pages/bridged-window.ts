import type { BridgedWindow } from '#bridge';

/** The page's window with the objects that the main process put on it. */
export const bridged = window as Window & BridgedWindow;
