/** How many lists a teacher may have in the Spinner, and how many items each of them. */
export const MAX_LISTS = 30;
export const MIN_ITEMS = 2;
export const MAX_ITEMS = 50;
