/** Names of the animations in stored settings. */
export const celebrations = ['confetti', 'fireworks'] as const;
export type Celebration = (typeof celebrations)[number];

export function isCelebration(name: string): name is Celebration {
  return (celebrations as readonly string[]).includes(name);
}
