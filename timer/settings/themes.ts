import { english } from './english.ts';
import type { TimerFormatter, TimerTheme } from './setting-values.ts';

const themes = [
  { name: 'settings.styles.plum', accent: '#DA99FF', image: 'lavendar' },
  { name: 'settings.styles.mediumTurquoise', accent: '#33D3C9', image: 'aqua' },
  { name: 'settings.styles.goldenRod', accent: '#E19100', image: 'gold' },
] as const;

export function getTimerThemes({ formatMessage }: TimerFormatter): TimerTheme[] {
  return themes.map(({ name, accent, image }, index) => ({
    id: `${index}`,
    name: formatMessage({ id: name }),
    themeType: 'solid',
    bgColor: '#282036',
    fontColor1: '#FFFFFF',
    iconPlayBorderColor: accent,
    image: `assets/theme/${image}.svg`,
  }));
}

/** The themes as all hosts store them: with English names and absolute paths of their pictures. */
export const storedThemes: readonly TimerTheme[] = getTimerThemes(english).map((theme) => ({
  ...theme,
  image: `/${theme.image}`,
}));
