import type { InteractionInput } from '../canvas/input-mode.ts';

/** The input device that the teacher used to open this page. */
export function readLaunchInput(query = location.search): InteractionInput {
  return new URLSearchParams(query).get('launchInput') === 'keyboard' ? 'keyboard' : 'pointer';
}
