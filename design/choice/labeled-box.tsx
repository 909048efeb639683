import type { CSSObject } from '@emotion/react';
import styled from '@emotion/styled';
import FormControlLabel, { type FormControlLabelProps } from '@mui/material/FormControlLabel';
import type { Theme } from '@mui/material/styles';
import Typography from '@mui/material/Typography';
import type { ComponentProps, ComponentType, ReactElement, ReactNode } from 'react';
import { classes } from '../base/classes.ts';
import { LocalTheme, type ThemeFragment } from '../base/local-theme.tsx';
import { isBlank } from '../base/plain-text.ts';
import { QUILVANE_BLUE, QUILVANE_TEXT } from '../tokens/colors.ts';
import { QUILVANE_FONT_FAMILY, QUILVANE_TYPOGRAPHY_BODY } from '../tokens/type-scale.ts';

const LABELED_BOX = 'TavloLabeledBox';
/** Class of the box around a control and its label. The control sets it while it has the focus by keyboard. */
export const LABELED_BOX_FOCUS = 'TavloLabeledBox-focusVisible';

export interface TavloLabeledBoxProps {
  label?: ReactNode;
  /** Whether a click on the label operates the control. */
  labelClickable?: boolean;
  disabled?: boolean;
  formControlProps?: Partial<FormControlLabelProps>;
  className?: string;
  children: ReactElement;
}

export function TavloLabeledBox({
  label,
  labelClickable = false,
  disabled = false,
  formControlProps,
  className,
  children,
}: TavloLabeledBoxProps) {
  if (isBlank(label)) return children;
  const names = classes(
    LABELED_BOX,
    labelClickable && 'TavloLabeledBox-labelClickable',
    disabled && 'TavloLabeledBox-disabled',
    className,
  );
  return (
    <LocalTheme theme={labeledBoxTheme}>
      {labelClickable ? (
        <FormControlLabel control={children} label={label} className={names} {...formControlProps} />
      ) : (
        <PlainLabel className={names}>
          {children}
          <Typography component="span" onClick={(event) => event.preventDefault()}>
            {label}
          </Typography>
        </PlainLabel>
      )}
    </LocalTheme>
  );
}

function labeledBoxTheme(surrounding: Theme): ThemeFragment {
  return {
    components: { ...surrounding.components, MuiFormControlLabel: { styleOverrides: { root: boxLook } } },
  };
}

const caption = {
  ...QUILVANE_TYPOGRAPHY_BODY,
  alignSelf: 'flex-start',
  textAlign: 'left',
  paddingTop: 8,
  paddingBottom: 8,
  '&.Mui-disabled': { color: QUILVANE_TEXT },
} satisfies CSSObject;

const boxLook: CSSObject = {
  fontFamily: QUILVANE_FONT_FAMILY,
  alignItems: 'baseline',
  marginLeft: -5,
  marginRight: 0,
  '& .MuiTypography-root': caption,
  [`&.${LABELED_BOX_FOCUS}`]: {
    position: 'relative',
    '&::after': {
      content: '""',
      position: 'absolute',
      top: 7,
      bottom: 7,
      left: 7,
      right: 0,
      outline: `2px solid ${QUILVANE_BLUE}`,
      pointerEvents: 'none',
    },
  },
  '&.TavloLabeledBox-disabled': { pointerEvents: 'none' },
  '&.MuiFormControlLabel-labelPlacementStart': { marginLeft: 0 },
};

const PlainLabel: ComponentType<ComponentProps<'label'>> = styled.label({
  ...boxLook,
  ...QUILVANE_TYPOGRAPHY_BODY,
  display: 'inline-flex',
  verticalAlign: 'middle',
  WebkitTapHighlightColor: 'transparent',
  '&.TavloLabeledBox-start': { flexDirection: 'row-reverse', textAlign: 'left', marginLeft: 0 },
});
