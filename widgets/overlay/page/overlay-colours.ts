import { alpha } from '@mui/material/styles';
import type { CSSProperties } from 'react';
import {
  QUILVANE_BLUE,
  QUILVANE_NEUTRAL_DARK_GREY,
  QUILVANE_NEUTRAL_GREY_1000,
  QUILVANE_PURPLE_GRAPE,
  QUILVANE_PURPLE_PLUM,
} from '#design';

/** Colours of the choice buttons in the settings, as CSS variables. */
export const choiceColours = {
  '--spotlight-focus-border': QUILVANE_BLUE,
  '--spotlight-grey-selected-border': QUILVANE_NEUTRAL_GREY_1000,
  '--spotlight-grey-hover-border': QUILVANE_NEUTRAL_DARK_GREY,
  '--spotlight-grey-hover-background': alpha(QUILVANE_NEUTRAL_GREY_1000, 0.1),
  '--spotlight-grey-active-border': QUILVANE_NEUTRAL_GREY_1000,
  '--spotlight-grey-active-background': alpha(QUILVANE_NEUTRAL_GREY_1000, 0.3),
  '--spotlight-purple-selected-border': QUILVANE_PURPLE_GRAPE,
  '--spotlight-purple-hover-border': QUILVANE_PURPLE_PLUM,
  '--spotlight-purple-hover-background': alpha(QUILVANE_PURPLE_PLUM, 0.1),
  '--spotlight-purple-active-background': alpha(QUILVANE_PURPLE_PLUM, 0.3),
} as CSSProperties;
