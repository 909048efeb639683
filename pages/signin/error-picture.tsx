/*
 * Draws a decorative picture, which its empty `alt` hides from screen readers.
 */
import picture from './pictures/disconnected.svg';

export function ErrorPicture() {
  return <img src={picture} width={159} height={102} alt="" />;
}
