import styled from '@emotion/styled';
import type { ButtonBaseActions } from '@mui/material/ButtonBase';
import {
  Children,
  cloneElement,
  type HTMLAttributes,
  isValidElement,
  type ReactElement,
  type ReactNode,
  useEffect,
  useId,
  useMemo,
  useRef,
} from 'react';
import { classes } from '../base/classes.ts';
import { QUILVANE_NEUTRAL_WHITE, QUILVANE_PLUM_BG } from '../tokens/colors.ts';
import { QUILVANE_TYPOGRAPHY_SUBTITLE_04 } from '../tokens/type-scale.ts';
import { TavloMenuItem, type TavloMenuItemProps } from './menu-item.tsx';
import { TavloMenuList, type TavloMenuListProps } from './menu-list.tsx';
import { type PopperModifiers, TavloPopper, type TavloPopperProps } from './popper.tsx';

type PopperSettings = Pick<
  TavloPopperProps,
  | 'fullWidth'
  | 'placement'
  | 'verticalOffset'
  | 'disableCloseOnTab'
  | 'disableCloseOnWindowResize'
  | 'shouldPreventClose'
  | 'modifiers'
>;

export interface TavloMenuProps extends PopperSettings, Omit<TavloMenuListProps, 'title' | 'onKeyDown'> {
  open: boolean;
  anchorEl: HTMLElement | null | undefined;
  onClose?: () => void;
  /** A heading above the options. Makes the menu compact. */
  title?: ReactNode;
  ariaProps?: HTMLAttributes<HTMLUListElement>;
}

/** A menu at an anchor element. It gets the focus only if it was opened by keyboard. */
export function TavloMenu(props: TavloMenuProps) {
  return props.open && props.anchorEl ? <OpenMenu {...props} /> : null;
}

function OpenMenu({
  open,
  anchorEl,
  onClose,
  title,
  ariaProps,
  fullWidth,
  placement,
  verticalOffset,
  disableCloseOnTab,
  disableCloseOnWindowResize,
  shouldPreventClose,
  modifiers,
  className,
  children,
  ...listProps
}: TavloMenuProps) {
  const headingId = useId();
  const items = Children.toArray(children).filter(isValidElement);
  const entry = items.find(canBeEntered);
  const entered = useRef<ButtonBaseActions>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: only the input that opened the menu matters
  useEffect(() => {
    if (!anchorEl?.matches('.Mui-focusVisible, :focus-visible')) return;
    const timer = setTimeout(() => entered.current?.focusVisible(), 20);
    return () => clearTimeout(timer);
  }, []);

  const allModifiers = useMemo(() => [fitIntoWindow, ...(modifiers ?? [])], [modifiers]);
  const list = (
    <TavloMenuList {...(title ? { 'aria-labelledby': headingId } : {})} {...ariaProps} {...listProps}>
      {items.map((item) => (item === entry ? cloneElement(entry, { action: entered }) : item))}
    </TavloMenuList>
  );
  return (
    <TavloPopper
      open={open}
      anchorEl={anchorEl}
      onEscape={onClose}
      fullWidth={fullWidth}
      placement={placement}
      verticalOffset={verticalOffset}
      disableCloseOnTab={disableCloseOnTab}
      disableCloseOnWindowResize={disableCloseOnWindowResize}
      shouldPreventClose={shouldPreventClose}
      modifiers={allModifiers}
      className={classes('TavloMenu-root', className)}
    >
      {title ? (
        <Titled>
          <div id={headingId} className="TavloMenu-title">
            {title}
          </div>
          {list}
        </Titled>
      ) : (
        list
      )}
    </TavloPopper>
  );
}

/** Minimum distance in pixels between a menu and the edge of the window. */
const MARGIN = 4;

/** If a menu fits neither above nor below its anchor, shortens its list to the larger of both spaces. */
const fitIntoWindow: PopperModifiers[number] = {
  name: 'fitIntoWindow',
  enabled: true,
  phase: 'main',
  fn: () => {},
  // Runs once, before the popper chooses a side.
  effect: ({ state: { elements } }) => {
    const { top, bottom } = elements.reference.getBoundingClientRect();
    const room = Math.max(top, window.innerHeight - bottom) - MARGIN;
    const excess = elements.popper.offsetHeight - room;
    const list = elements.popper.querySelector<HTMLElement>('.MuiList-root');
    if (list && excess > 0) list.style.maxHeight = `${list.offsetHeight - excess}px`;
  },
};

/** Whether an item can get the first focus. The selected option of a single choice can't. */
function canBeEntered(item: ReactElement): item is ReactElement<TavloMenuItemProps> {
  if (item.type !== TavloMenuItem) return false;
  const { disabled, selected, checkable } = item.props as TavloMenuItemProps;
  return !disabled && !(selected && !checkable);
}

const Titled = styled.div({
  paddingBottom: 24,
  '& .TavloMenu-title': { ...QUILVANE_TYPOGRAPHY_SUBTITLE_04, padding: '16px 24px 2px' },
  '& .MuiList-root': { padding: 0 },
  '& .TavloMenuItem-checkable.TavloMenuItem-root': {
    minHeight: 32,
    margin: 0,
    padding: '0 24px 0 16px',
    '&::before': { display: 'none' },
    '&.Mui-selected': { backgroundColor: QUILVANE_NEUTRAL_WHITE },
    '&:hover, &.Mui-focusVisible, &.Mui-selected:hover, &.Mui-selected.Mui-focusVisible': {
      backgroundColor: QUILVANE_PLUM_BG,
    },
    '& .TavloMenuItem-checkbox': { margin: 0 },
    '& .MuiCheckbox-root': { height: 32 },
    '& .MuiTypography-root': { padding: '4px 0', letterSpacing: 'normal' },
  },
});
