import { QUILVANE_DARK_PURPLE, QUILVANE_TEXT_HEADER } from '#design';

/**
 * The maker's background for its logo and white text. From left to right in every language. The system's contrast themes
 * remove the gradient and replace the color, without which what lies below would show through.
 */
export const brandGround = `linear-gradient(90deg, ${QUILVANE_TEXT_HEADER}, ${QUILVANE_DARK_PURPLE}) ${QUILVANE_DARK_PURPLE}`;
