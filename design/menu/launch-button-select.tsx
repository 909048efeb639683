import styled from '@emotion/styled';
import ButtonBase from '@mui/material/ButtonBase';
import { type MouseEvent, useEffect, useEffectEvent, useRef, useState } from 'react';
import { classes } from '../base/classes.ts';
import { useId } from '../base/element-id.ts';
import { FieldName } from '../input/field-name.tsx';
import { disabledFrame, notchedFrame } from '../input/notched-frame.ts';
import {
  QUILVANE_BLUE,
  QUILVANE_ERROR_OR_DESTRUCT,
  QUILVANE_NEUTRAL_DARK_GREY,
  QUILVANE_NEUTRAL_WHITE,
  QUILVANE_PURPLE_GRAPE,
  QUILVANE_TEXT,
  QUILVANE_TEXT_HEADER,
  QUILVANE_TEXT_LABEL,
} from '../tokens/colors.ts';
import { QUILVANE_TYPOGRAPHY_SUBTITLE_02 } from '../tokens/type-scale.ts';
import { aboveFieldName } from './above-field-name.ts';
import { TavloMenu } from './menu.tsx';
import { TavloMenuItem } from './menu-item.tsx';
import { isEmpty, optionKeys, optionLabel, optionValue, prefixIconOf } from './select-option.ts';

export interface LaunchButtonSelectProps<Option extends object> {
  id?: string;
  /** The field's label. Shown in the button until something is selected, then in the border. */
  title: string;
  options: readonly Option[];
  /** The initially selected option. Later changes are ignored. */
  value?: Option;
  /** Names of the option fields with the value and the label. By default `value` and `label`. */
  customOptionValue?: string;
  customOptionLabel?: string;
  /** Called for every choice, even if the option was already selected. */
  onChange?: (option: Option) => void;
  /** Opens or closes the menu. */
  open?: boolean;
  disabled?: boolean;
  required?: boolean;
  tabIndex?: number;
  className?: string;
}

/** A select with few options: a button that looks like a field, and a menu of the same width. */
export function LaunchButtonSelect<Option extends object>({
  id,
  title,
  options,
  value,
  customOptionValue,
  customOptionLabel,
  onChange,
  open = false,
  disabled = false,
  required = false,
  tabIndex = 0,
  className,
}: LaunchButtonSelectProps<Option>) {
  const baseId = useId(id);
  const keys = optionKeys(customOptionValue, customOptionLabel);
  const [chosen, setChosen] = useState(value);
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  const button = useRef<HTMLButtonElement>(null);
  const isOpen = Boolean(anchor);
  const chosenValue = optionValue(chosen, keys);
  const hasChoice = !isEmpty(chosenValue);

  function close() {
    anchor?.focus();
    setAnchor(null);
  }

  const followOpen = useEffectEvent((wanted: boolean) => {
    if (!wanted) close();
    else if (id && !disabled) setAnchor(button.current);
  });
  useEffect(() => followOpen(open), [open]);

  function toggle(event: MouseEvent<HTMLElement>) {
    event.stopPropagation();
    if (isOpen) close();
    else setAnchor(event.currentTarget);
  }

  function choose(option: Option) {
    setChosen(option);
    onChange?.(option);
    close();
  }

  return (
    <Box className={classes('LaunchButtonSelect-root', className)}>
      <ButtonBase
        ref={button}
        id={id}
        className="LaunchButton-root"
        disableRipple
        disabled={disabled}
        tabIndex={tabIndex}
        aria-haspopup="listbox"
        aria-expanded={isOpen}
        aria-controls={isOpen ? `menu-${baseId}` : undefined}
        // The button's accessible name is the selected option.
        aria-describedby={hasChoice ? `${baseId}-label` : undefined}
        onClick={toggle}
      >
        <span
          id={`${baseId}-value`}
          className={classes(
            'LaunchButton-text',
            disabled && 'LaunchButton-text-disabled',
            hasChoice && 'LaunchButton-text-valueSelected',
          )}
        >
          <FieldName requiredMark={required && !hasChoice && 'LaunchButton-text-requiredPostfix'}>
            {hasChoice ? optionLabel(chosen, keys) : title}
          </FieldName>
        </span>
        <i
          aria-hidden
          className={classes(
            'LaunchButton-arrowIcon icon-expand-more',
            disabled && 'LaunchButton-arrowIcon-disabled',
            isOpen && 'is-open',
          )}
        />
        <fieldset
          id={`${baseId}-label`}
          aria-hidden
          className={classes(
            disabled && 'LaunchButton-fieldset-disabled',
            !hasChoice && 'LaunchButton-fieldset-emptyLegend',
            isOpen && 'LaunchButton-fieldset-menuIsOpen',
          )}
        >
          {hasChoice && (
            <legend>
              <FieldName requiredMark={required && 'LaunchButton-fieldset-requiredPostfix'}>{title}</FieldName>
            </legend>
          )}
        </fieldset>
      </ButtonBase>
      <TavloMenu
        id={`menu-${baseId}`}
        aria-label={title}
        open={isOpen}
        anchorEl={anchor}
        onClose={close}
        fullWidth
        modifiers={aboveFieldName}
      >
        {options.map((option, at) => {
          const ownValue = optionValue(option, keys);
          const icon = prefixIconOf(option);
          return (
            <TavloMenuItem
              // biome-ignore lint/suspicious/noArrayIndexKey: two options may have the same value
              key={`${ownValue}-${at}`}
              value={ownValue}
              selected={chosen !== undefined && ownValue === chosenValue}
              prefixIcon={typeof icon === 'string' ? <i className={icon} /> : icon}
              aria-posinset={at + 1}
              aria-setsize={options.length}
              onClick={() => choose(option)}
            >
              {optionLabel(option, keys)}
            </TavloMenuItem>
          );
        })}
      </TavloMenu>
    </Box>
  );
}

const Box = styled.div({
  display: 'inline-flex',
  flexDirection: 'column',
  position: 'relative',
  width: '100%',
  '& .LaunchButton-root': {
    ...QUILVANE_TYPOGRAPHY_SUBTITLE_02,
    color: QUILVANE_TEXT_HEADER,
    justifyContent: 'flex-start',
    height: 48,
    padding: '0 16px',
    borderRadius: 4,
    backgroundColor: QUILVANE_NEUTRAL_WHITE,
  },
  '& .LaunchButton-text': {
    color: QUILVANE_TEXT_LABEL,
    marginRight: 20,
    minWidth: 0,
    '&.LaunchButton-text-valueSelected': { color: QUILVANE_TEXT_HEADER },
    '&.LaunchButton-text-disabled': { color: QUILVANE_NEUTRAL_DARK_GREY },
  },
  '& .LaunchButton-text-requiredPostfix, & .LaunchButton-fieldset-requiredPostfix': {
    color: QUILVANE_ERROR_OR_DESTRUCT,
    lineHeight: '14px',
  },
  '& .LaunchButton-arrowIcon': {
    position: 'absolute',
    right: 8,
    color: QUILVANE_TEXT,
    pointerEvents: 'none',
    transition: 'transform 0.2s',
    '&.is-open': { transform: 'rotate(180deg)' },
    '&.LaunchButton-arrowIcon-disabled': { color: QUILVANE_NEUTRAL_DARK_GREY },
  },
  '& fieldset': {
    ...notchedFrame(8, 6),
    '&.LaunchButton-fieldset-emptyLegend': { top: 0 },
    '&.LaunchButton-fieldset-menuIsOpen': { borderColor: QUILVANE_PURPLE_GRAPE },
    '&.LaunchButton-fieldset-disabled': disabledFrame,
  },
  '& .LaunchButton-root.Mui-focusVisible fieldset': {
    border: `2px solid ${QUILVANE_BLUE}`,
    paddingLeft: 7,
    paddingRight: 7,
  },
});
