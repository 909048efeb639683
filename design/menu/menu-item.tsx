import MenuItem, { type MenuItemProps } from '@mui/material/MenuItem';
import type { CSSObject } from '@mui/material/styles';
import { type KeyboardEvent, type MouseEvent, type ReactNode, type SyntheticEvent, useEffect, useState } from 'react';
import { useFormatter } from '#i18n/design';
import { classes } from '../base/classes.ts';
import { isTouchDevice } from '../base/devices.ts';
import { LocalTheme, type ThemeFragment } from '../base/local-theme.tsx';
import { TavloCheckbox } from '../choice/checkbox.tsx';
import {
  QUILVANE_BLUE,
  QUILVANE_NEUTRAL_WHITE,
  QUILVANE_PLUM_BG,
  QUILVANE_PURPLE_GRAPE,
  QUILVANE_TEXT,
} from '../tokens/colors.ts';
import { QUILVANE_TYPOGRAPHY_SUBTITLE_04 } from '../tokens/type-scale.ts';
import { neighbour } from './neighbour.ts';

export interface TavloMenuItemProps extends Omit<MenuItemProps, 'onClick' | 'value' | 'ref'> {
  /** Used if there are no children. */
  label?: ReactNode;
  /** Passed to `onDelete`. */
  value?: unknown;
  /** Shows a checkbox, for multiple selection. */
  checkable?: boolean;
  deletable?: boolean;
  clickable?: boolean;
  prefixIcon?: ReactNode;
  suffixIcon?: ReactNode;
  deleteBtnHasFocus?: boolean;
  /** Looks focused while the focus is elsewhere, as in a combobox. */
  isActiveDescendent?: boolean;
  onClick?: (event: MouseEvent | KeyboardEvent) => void;
  /** Called when the menu should close. Required for checkable items. */
  onCloseRequest?: (event: SyntheticEvent) => void;
  onDelete?: (value: unknown) => void;
}

/** An option of a menu. It handles its keys itself, including moving the focus to other options. */
export function TavloMenuItem({
  children,
  label,
  value,
  selected = false,
  disabled = false,
  checkable = false,
  deletable = false,
  clickable = true,
  prefixIcon,
  suffixIcon,
  deleteBtnHasFocus = false,
  isActiveDescendent = false,
  onClick,
  onCloseRequest,
  onDelete,
  onKeyUp,
  className,
  ...others
}: TavloMenuItemProps) {
  const { formatMessage } = useFormatter();
  const [deleteFocused, setDeleteFocused] = useState(false);
  const deleteMarked = deletable && (deleteFocused || deleteBtnHasFocus);
  const text = children ?? label;

  const canClose = Boolean(onCloseRequest);
  // biome-ignore lint/correctness/useExhaustiveDependencies: checked only once, when the item is created
  useEffect(() => {
    if (checkable && !canClose) console.error('all checkable menu items need `onCloseRequest` prop');
  }, []);

  function pressed(event: KeyboardEvent<HTMLLIElement> & { defaultMuiPrevented?: boolean }) {
    if (event.key !== 'Tab') event.stopPropagation();
    // The framework would turn the key press into a click, which doesn't tell which key it was.
    event.defaultMuiPrevented = true;
    // Space would scroll the list.
    if (event.key === ' ' || event.key === 'Enter') event.preventDefault();
    if (event.target !== event.currentTarget || event.key !== 'Enter' || event.repeat) return;
    if (checkable) onCloseRequest?.(event);
    else onClick?.(event);
  }

  function released(event: KeyboardEvent<HTMLLIElement> & { defaultMuiPrevented?: boolean }) {
    event.stopPropagation();
    event.defaultMuiPrevented = true;
    onKeyUp?.(event);
    const item = event.currentTarget;
    switch (event.key) {
      case 'ArrowUp':
      case 'Up':
        return neighbour(item, 'previous', 'around')?.focus();
      case 'ArrowDown':
      case 'Down':
        return neighbour(item, 'next', 'around')?.focus();
      case 'ArrowRight':
      case 'Right':
        if (!deletable) return;
        setDeleteFocused(true);
        return item.querySelector<HTMLElement>('.TavloMenuItem-delete-icon')?.focus();
      case 'ArrowLeft':
      case 'Left':
        if (!deletable) return;
        setDeleteFocused(false);
        return item.focus();
      case ' ':
        if (checkable && event.target === item) onClick?.(event);
    }
  }

  function remove(event: MouseEvent<HTMLElement> | KeyboardEvent<HTMLElement>) {
    event.stopPropagation();
    const item = event.currentTarget.parentElement as HTMLElement;
    const next = neighbour(item, 'next') ?? neighbour(item, 'previous');
    onDelete?.(value);
    if (next) next.focus();
    else onCloseRequest?.(event);
  }

  return (
    <LocalTheme theme={theme}>
      <MenuItem
        role="option"
        tabIndex={0}
        aria-selected={disabled ? undefined : selected}
        disableRipple
        {...others}
        selected={selected}
        disabled={disabled}
        onClick={(event) => onClick?.(event)}
        onKeyDown={pressed}
        onKeyUp={released}
        className={classes(
          'TavloMenuItem-root',
          isTouchDevice() && 'TavloMenuItem-touchDevice',
          checkable && 'TavloMenuItem-checkable',
          Boolean(prefixIcon) && 'TavloMenuItem-hasPrefix',
          Boolean(suffixIcon) && 'TavloMenuItem-hasSuffix',
          deletable && 'TavloMenuItem-deletable',
          clickable && 'TavloMenuItem-clickable',
          isActiveDescendent && 'TavloMenuItem-isActiveDescendent',
          deleteMarked && 'TavloMenuItem-deleteButtonHasFocusVisible',
          className,
        )}
      >
        {prefixIcon && <span className="TavloMenuItem-prefix">{prefixIcon}</span>}
        {checkable ? (
          <TavloCheckbox
            label={text}
            checked={selected}
            disabled={disabled}
            canGetKeyboardFocus={false}
            isControlled
            className="TavloMenuItem-checkbox"
            // The menu item already exposes its state.
            inputProps={{ role: 'none', 'aria-hidden': true, 'aria-checked': undefined }}
          />
        ) : (
          <span className="TavloMenuItem-text">{text}</span>
        )}
        {suffixIcon && <span className="TavloMenuItem-suffix">{suffixIcon}</span>}
        {deletable && (
          // biome-ignore lint/a11y/useSemanticElements: a native button would react to keys before the item does
          <span
            role="button"
            tabIndex={0}
            aria-label={formatMessage({ id: 'tavlo.iconLabel.delete', defaultMessage: 'delete' })}
            className={classes('TavloMenuItem-delete-icon', deleteMarked && 'TavloMenuItemDeleteButton-focusVisible')}
            onClick={remove}
            onKeyUp={(event) => {
              if (event.key === ' ' || event.key === 'Enter') remove(event);
            }}
            onBlur={() => setDeleteFocused(false)}
          >
            <i className="icon-delete" />
          </span>
        )}
      </MenuItem>
    </LocalTheme>
  );
}

const CLICKABLE = '&.TavloMenuItem-clickable';
const FOCUSED = '&.Mui-focusVisible:not(.TavloInputSelectItem-root), &.TavloMenuItem-isActiveDescendent';

const focused: CSSObject = {
  backgroundColor: QUILVANE_NEUTRAL_WHITE,
  '&:not(.TavloMenuItem-deleteButtonHasFocusVisible)::after': {
    content: '""',
    position: 'absolute',
    inset: 2,
    border: `2px solid ${QUILVANE_BLUE}`,
    pointerEvents: 'none',
  },
  '&.TavloMenuItem-deletable::after': { right: 36 },
  '& .TavloMenuItem-delete-icon i': { opacity: 1 },
};

const chosen: CSSObject = { backgroundColor: QUILVANE_PLUM_BG, '&::before': { width: 4 } };

const look: CSSObject = {
  ...QUILVANE_TYPOGRAPHY_SUBTITLE_04,
  position: 'relative',
  boxSizing: 'border-box',
  alignItems: 'flex-start',
  minHeight: 36,
  margin: '2px 0',
  padding: '6px 24px 6px 16px',
  whiteSpace: 'normal',
  overflowWrap: 'anywhere',
  cursor: 'default',
  transition: 'background-color 0.2s',
  '&:hover, &.Mui-selected, &.Mui-selected:hover, &.Mui-focusVisible': { backgroundColor: QUILVANE_NEUTRAL_WHITE },
  '&::before': {
    content: '""',
    position: 'absolute',
    top: 0,
    bottom: 0,
    left: 0,
    width: 0,
    backgroundColor: QUILVANE_PURPLE_GRAPE,
    transition: 'width 0.1s',
  },
  [CLICKABLE]: {
    cursor: 'pointer',
    '&:hover:not(.TavloMenuItem-touchDevice)': { backgroundColor: QUILVANE_PLUM_BG },
    '&:hover .TavloMenuItem-delete-icon i': { opacity: 1 },
    '&.Mui-selected, &.Mui-selected:hover': chosen,
    '&:active': chosen,
    [FOCUSED]: focused,
  },
  '&.TavloMenuItem-checkable': { paddingLeft: 8 },
  '&.TavloMenuItem-hasSuffix': { paddingRight: 16 },
  '&.TavloMenuItem-deletable': { paddingRight: 40 },
  '& .TavloMenuItem-text': { textAlign: 'start', minWidth: 0 },
  '& .TavloMenuItem-prefix': { display: 'flex', alignItems: 'center', height: 24, marginRight: 4, flexShrink: 0 },
  '& .TavloMenuItem-suffix': {
    display: 'flex',
    alignItems: 'center',
    flexShrink: 0,
    height: 36,
    margin: '-6px 0 -6px auto',
    paddingLeft: 18,
  },
  '& .TavloMenuItem-prefix, & .TavloMenuItem-suffix': {
    '&, & [class*="icon-"]': { fontSize: '16px !important', color: QUILVANE_TEXT },
  },
  '& .TavloMenuItem-checkbox': {
    margin: '-6px 0',
    alignItems: 'flex-start',
    '& .MuiCheckbox-root': {
      flexShrink: 0,
      width: 40,
      height: 36,
      maxWidth: 'none',
      maxHeight: 'none',
      '&, &:hover, &:active': { backgroundColor: 'transparent', boxShadow: 'none' },
    },
    '& .MuiTypography-root': { ...QUILVANE_TYPOGRAPHY_SUBTITLE_04, margin: 0, padding: '6px 0' },
  },
  '& .TavloMenuItem-delete-icon': {
    position: 'absolute',
    top: 0,
    right: 0,
    boxSizing: 'border-box',
    width: 36,
    height: 36,
    border: '3px solid transparent',
    outline: 'none',
    cursor: 'pointer',
    '& i': { position: 'absolute', top: 3, left: 3, opacity: 0, fontSize: 24, color: QUILVANE_TEXT },
    '&:hover': { backgroundColor: QUILVANE_PURPLE_GRAPE, '& i': { color: QUILVANE_NEUTRAL_WHITE } },
    '&.TavloMenuItemDeleteButton-focusVisible': {
      backgroundColor: QUILVANE_NEUTRAL_WHITE,
      borderColor: QUILVANE_NEUTRAL_WHITE,
      boxShadow: `inset 0 0 0 2px ${QUILVANE_BLUE}`,
      '& i': { opacity: 1, color: QUILVANE_TEXT },
    },
  },
};

const theme: ThemeFragment = { components: { MuiMenuItem: { styleOverrides: { root: look } } } };
