import { QUILVANE_DARK_PURPLE, QUILVANE_TEXT_HEADER } from '#design';

/** The maker's background for its logo and white text. From left to right in every language. */
export const brandGround = `linear-gradient(90deg, ${QUILVANE_TEXT_HEADER}, ${QUILVANE_DARK_PURPLE})`;
