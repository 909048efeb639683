/** How the frame or ring of an overlay shows the keyboard focus. */
export type FocusIndicatorProfile = 'active' | 'navigation' | 'navigation-unfocused';

export interface FocusBand {
  /** In CSS pixels. */
  width: number;
  colour: string;
}

/** A light band between two dark ones is visible on any background. */
export const focusColours = { middle: '#FFFFFF', underlay: '#1E1A28' };
const UNFOCUSED_RING_COLOUR = '#8b8b8b';

const widths: Readonly<Record<FocusIndicatorProfile, readonly [outer: number, middle: number, inner: number]>> = {
  active: [3, 4, 3],
  navigation: [4, 2, 4],
  'navigation-unfocused': [4, 2, 4],
};

/** The three bands of the indicator, from outside to inside. */
export function focusBands(profile: FocusIndicatorProfile, { middle, underlay } = focusColours): readonly FocusBand[] {
  const [outer, between, inner] = widths[profile];
  return [
    { width: outer, colour: underlay },
    { width: between, colour: profile === 'navigation-unfocused' ? UNFOCUSED_RING_COLOUR : middle },
    { width: inner, colour: underlay },
  ];
}
