import FormControl from '@mui/material/FormControl';
import FormLabel from '@mui/material/FormLabel';
import Radio from '@mui/material/Radio';
import RadioGroup from '@mui/material/RadioGroup';
import SvgIcon from '@mui/material/SvgIcon';
import { alpha, type CSSObject } from '@mui/material/styles';
import { type ChangeEvent, type RefObject, useId, useRef } from 'react';
import { classes } from '../base/classes.ts';
import { CAN_HOVER } from '../base/focus-ring.ts';
import { LocalTheme, type ThemeFragment } from '../base/local-theme.tsx';
import { useOwnCopy } from '../base/own-copy.ts';
import {
  QUILVANE_DEEP_PURPLE,
  QUILVANE_NEUTRAL_DARK_GREY,
  QUILVANE_PURPLE_GRAPE,
  QUILVANE_TEXT,
} from '../tokens/colors.ts';
import { QUILVANE_TYPOGRAPHY_BODY, QUILVANE_TYPOGRAPHY_SUBTITLE_04 } from '../tokens/type-scale.ts';
import { useFocusMark, useHybridHover } from './focus-mark.ts';
import { LABELED_BOX_FOCUS, TavloLabeledBox } from './labeled-box.tsx';

export interface TavloRadioOption {
  value: string;
  label: string;
  disabled?: boolean;
  /** Id of the input element. */
  id?: string;
}

export interface TavloRadioProps {
  options: readonly TavloRadioOption[];
  value?: string;
  /** `event.target` has the new value. */
  onChange?: (event: ChangeEvent<HTMLInputElement>) => void;
  /** Also the group's accessible name if it has no label. */
  name?: string;
  groupLabel?: string;
  row?: boolean;
  labelClickable?: boolean;
  className?: string;
}

export function TavloRadio({
  options,
  value,
  onChange,
  name,
  groupLabel,
  row = false,
  labelClickable = true,
  className,
}: TavloRadioProps) {
  const labelId = useId();
  const [shown, setShown] = useOwnCopy<string | null>(value ?? null, null);
  const group = useRef<HTMLDivElement>(null);
  const focusMark = useFocusMark(() => group.current?.querySelectorAll<HTMLElement>('.MuiRadio-root') ?? []);
  return (
    <LocalTheme theme={theme}>
      <FormControl className={classes('TavloRadio-root', className)} {...focusMark}>
        {groupLabel && <FormLabel id={labelId}>{groupLabel}</FormLabel>}
        <RadioGroup
          ref={group}
          name={name}
          value={shown}
          row={row}
          aria-labelledby={groupLabel ? labelId : undefined}
          aria-label={groupLabel ? undefined : name}
          onChange={(event) => {
            setShown(event.target.value);
            onChange?.(event);
          }}
        >
          {options.map((option) => (
            <TavloLabeledBox
              key={option.value}
              label={option.label}
              labelClickable={labelClickable}
              disabled={option.disabled}
              formControlProps={{ value: option.value, disabled: option.disabled }}
            >
              <RadioButton option={option} checked={shown === option.value} />
            </TavloLabeledBox>
          ))}
        </RadioGroup>
      </FormControl>
    </LocalTheme>
  );
}

/** The surrounding label passes further props, such as a ref. */
function RadioButton({
  option,
  checked,
  ...fromLabel
}: {
  option: TavloRadioOption;
  checked: boolean;
  ref?: RefObject<HTMLButtonElement>;
}) {
  const { hovered, handlers } = useHybridHover();
  return (
    <Radio
      {...fromLabel}
      id={option.id}
      value={option.value}
      checked={checked}
      disabled={option.disabled}
      disableRipple
      icon={empty}
      checkedIcon={filled}
      className={classes(hovered && 'TavloRadio-hybridDeviceHover')}
      {...handlers}
    />
  );
}

const RING = 'M12 3a9 9 0 1 0 0 18a9 9 0 1 0 0-18zM12 4a8 8 0 1 0 0 16a8 8 0 1 0 0-16z';
const DOT = 'M12 7a5 5 0 1 0 0 10a5 5 0 1 0 0-10z';

const empty = glyph(RING);
const filled = glyph(RING + DOT);

function glyph(path: string) {
  return (
    <SvgIcon>
      <path fillRule="evenodd" clipRule="evenodd" d={path} />
    </SvgIcon>
  );
}

const halo = (opacity: number): CSSObject => ({
  backgroundColor: alpha(QUILVANE_PURPLE_GRAPE, opacity),
  boxShadow: `0 0 0 1px ${QUILVANE_DEEP_PURPLE}`,
  '&.Mui-checked': { boxShadow: `0 0 0 1px ${QUILVANE_PURPLE_GRAPE}` },
});
const feedback: CSSObject = { '&:hover': halo(0.1), '&:active': halo(0.3) };

const theme: ThemeFragment = {
  components: {
    MuiSvgIcon: { styleOverrides: { root: { fontSize: 24 } } },
    MuiFormLabel: {
      styleOverrides: {
        root: { ...QUILVANE_TYPOGRAPHY_SUBTITLE_04, marginBottom: 8, '&.Mui-focused': { color: QUILVANE_TEXT } },
      },
    },
    MuiFormControl: {
      styleOverrides: {
        root: {
          '& .TavloLabeledBox': {
            [`&.${LABELED_BOX_FOCUS}::after`]: { top: 2, bottom: 2, left: 2 },
            '& .MuiTypography-root': { ...QUILVANE_TYPOGRAPHY_BODY, padding: 0, marginLeft: 8 },
          },
          '& .MuiFormGroup-row .TavloLabeledBox + .TavloLabeledBox': { marginLeft: 24 },
          '& .MuiFormGroup-root:not(.MuiFormGroup-row) .TavloLabeledBox + .TavloLabeledBox': { marginTop: 8 },
        },
      },
    },
    MuiRadio: {
      styleOverrides: {
        root: {
          padding: 5,
          margin: '-5px -5px -5px 0',
          color: QUILVANE_TEXT,
          '&:hover': { backgroundColor: 'transparent' },
          '&.Mui-checked': { color: QUILVANE_PURPLE_GRAPE },
          '&.Mui-disabled': { color: QUILVANE_NEUTRAL_DARK_GREY },
          [CAN_HOVER]: feedback,
          '&.TavloRadio-hybridDeviceHover': feedback,
        },
      },
    },
  },
};
