/** The longest time that browsers keep a cookie (seconds). */
export const maxCookieAge = 400 * 24 * 60 * 60;

/** The cookie that tells the whiteboard's page whose boards to open. All of the maker's sites share it. */
export const whiteboardUserCookie = 'Visitor';

/**
 * The owner of boards that are made while nobody is signed in, and the value of the cookie after a sign-out. An expired
 * session leaves no cookie, so an open page can tell the two apart.
 */
export const guest = 'guest';
