/** Limits of the Spinner: lists for each teacher, and items on each list. */
export const MAX_LISTS = 30;
export const MIN_ITEMS = 2;
export const MAX_ITEMS = 50;
