/*
 * Draws text with the framework's Typography component and the fonts of the type scale. A variant
 * is translated to the framework's name, which also becomes part of a class name. Headers and the
 * first two subtitles get their font from the theme's override of that name, while variants such
 * as body are passed as "inherit" and styled by a rule for their class. The theme depends only on
 * the element type, so texts with the same type share one.
 */
import type { CSSObject } from '@mui/material/styles';
import Typography, { type TypographyProps } from '@mui/material/Typography';
import type { ElementType, ReactNode } from 'react';
import { classes } from '../base/classes.ts';
import { LocalTheme, type ThemeFragment } from '../base/local-theme.tsx';
import * as scale from '../tokens/type-scale.ts';

/** Names of this library's variants in the framework. */
const FRAMEWORK_NAMES: Record<string, string> = {
  headerA: 'h1',
  headerB: 'h2',
  headerC: 'h3',
  headerD: 'h4',
  headerE: 'h5',
  subtitleA: 'subtitle1',
  subtitleB: 'subtitle2',
  subtitleC: 'subtitle3',
  subtitleD: 'subtitle4',
};

/** The framework gets "inherit" for these, so that it sets no font. */
export const EXCLUDED_VARIANTS = [
  'subtitleC',
  'subtitleD',
  'body',
  'bodyLink',
  'button1',
  'button2',
  'button2Uppercase',
  'button1Uppercase',
  'small',
  'smallUppercase',
  'eyebrow',
  'eyebrowUppercase',
] as const;

export type TavloTypographyVariant =
  | 'headerA'
  | 'headerB'
  | 'headerC'
  | 'headerD'
  | 'headerE'
  | 'subtitleA'
  | 'subtitleB'
  | (typeof EXCLUDED_VARIANTS)[number]
  | 'button3';

export interface TavloTypographyProps extends Omit<TypographyProps, 'variant' | 'component'> {
  /**
   * The framework's own names work too: "h1" has no entry in the table, stays as it is and gives
   * the same result as "headerA".
   */
  variant?: TavloTypographyVariant | NonNullable<TypographyProps['variant']>;
  /** Element type for all variants. */
  componentType?: ElementType;
  /** Element type for this text only. Passed to the framework. */
  component?: ElementType;
  children?: ReactNode;
}

/**
 * The remaining props come last, so a component given for one text is used instead of the theme's
 * default from componentType.
 */
export function TavloTypography({ variant, className, componentType, ...others }: TavloTypographyProps) {
  const name = variant && (FRAMEWORK_NAMES[variant] ?? variant);
  // Looks up the variant as the caller wrote it, because the list holds "subtitleC" and not
  // "subtitle3". Without a variant this is false, and the framework uses its default.
  const inherits = (EXCLUDED_VARIANTS as readonly (string | undefined)[]).includes(variant);
  return (
    <LocalTheme theme={createTypographyTheme(componentType)}>
      <Typography
        variant={(inherits ? 'inherit' : name) as TypographyProps['variant']}
        className={classes('TavloTypography-root', name && `TavloTypography-${name}`, className)}
        {...others}
      />
    </LocalTheme>
  );
}

/** Body text for the content of dialogs. */
export function modalContentText(props: TavloTypographyProps) {
  // A variant in the props replaces body, because the props are spread after it.
  return <TavloTypography variant="body" {...props} />;
}

/**
 * Keys are compared by identity and entries stay as long as the module, so a componentType should
 * be a tag name or a component defined once, not one created while rendering.
 */
const themes = new Map<ElementType | undefined, ThemeFragment>();

/** Caches one theme for each element type. */
export function createTypographyTheme(componentType?: ElementType): ThemeFragment {
  const theme = themes.get(componentType) ?? {
    components: {
      MuiTypography: {
        ...(componentType && { defaultProps: { component: componentType } as TypographyProps }),
        styleOverrides: {
          root: classStyles,
          h1: scale.QUILVANE_TYPOGRAPHY_H1,
          h2: scale.QUILVANE_TYPOGRAPHY_H2,
          h3: scale.QUILVANE_TYPOGRAPHY_H3,
          h4: scale.QUILVANE_TYPOGRAPHY_H4,
          h5: scale.QUILVANE_TYPOGRAPHY_H5,
          subtitle1: scale.QUILVANE_TYPOGRAPHY_SUBTITLE_01,
          subtitle2: scale.QUILVANE_TYPOGRAPHY_SUBTITLE_02,
        },
      },
    },
  };
  themes.set(componentType, theme);
  return theme;
}

/**
 * Each rule needs the root element to have the class too, which makes it more specific than the
 * framework's own style for the variant. So button3 gets its font here although it isn't passed as
 * "inherit".
 */
const classStyles: CSSObject = Object.fromEntries(
  Object.entries({
    subtitle3: scale.QUILVANE_TYPOGRAPHY_SUBTITLE_03,
    subtitle4: scale.QUILVANE_TYPOGRAPHY_SUBTITLE_04,
    body: scale.QUILVANE_TYPOGRAPHY_BODY,
    bodyLink: scale.QUILVANE_TYPOGRAPHY_BODY_LINK,
    button1: scale.QUILVANE_TYPOGRAPHY_BUTTON,
    button1Uppercase: scale.QUILVANE_TYPOGRAPHY_BUTTON_SMALL,
    button2Uppercase: scale.QUILVANE_TYPOGRAPHY_BUTTON_SMALL_UPPERCASE,
    button3: scale.QUILVANE_TYPOGRAPHY_BUTTON_UPPERCASE,
    small: scale.QUILVANE_TYPOGRAPHY_SMALL_TEXT,
    smallUppercase: scale.QUILVANE_TYPOGRAPHY_SMALL_TEXT_UPPERCASE,
    eyebrow: scale.QUILVANE_TYPOGRAPHY_EYEBROW,
    eyebrowUppercase: scale.QUILVANE_TYPOGRAPHY_EYEBROW_UPPERCASE,
  }).map(([name, look]) => [`&.TavloTypography-${name}`, look]),
);
