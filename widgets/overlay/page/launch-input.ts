import type { InteractionInput } from '../canvas/input-mode.ts';

/** What the teacher's hand was on when the launcher opened this page. */
export function readLaunchInput(query = location.search): InteractionInput {
  return new URLSearchParams(query).get('launchInput') === 'keyboard' ? 'keyboard' : 'pointer';
}
