/** The longest time that browsers keep a cookie (seconds). */
export const maxCookieAge = 400 * 24 * 60 * 60;

/** The cookie that tells the whiteboard's page whose boards to open. All of the maker's sites share it. */
export const whiteboardUserCookie = 'Visitor';

/**
 * The owner of boards that are made while nobody is signed in, and the value of the cookie after a sign-out. An expired
 * session leaves no cookie, so an open page can tell the two apart.
 */
export const guest = 'guest';

/**
 * The cookie by which a guest's page tells the whiteboard's server that her board is in this browser. Each region's
 * whiteboard has an address of its own, and a page can't read what another address has stored.
 */
export const guestBoardCookie = 'Guest-Board';

/** The page's parameter if it only opens to fetch the guest's board, for a teacher of another region. */
export const fetchParameter = 'fetchGuestBoard';

/** Here the whiteboard's server redirects a signed-in teacher to the whiteboard of her own region. */
export const homePath = '/home';
