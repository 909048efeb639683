/*
 * Shows the footer in a single state, with a fixed year.
 */
import { TavloFooter } from '../index.ts';

export const title = 'Footer';

export default function FooterStates() {
  return <TavloFooter copyRightYear={2026} role="group" />;
}
