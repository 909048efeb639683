import MenuList, { type MenuListProps } from '@mui/material/MenuList';
import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { LocalTheme, type ThemeFragment } from '../base/local-theme.tsx';
import { QUILVANE_NEUTRAL_DARK_GREY } from '../tokens/colors.ts';
import { QUILVANE_TYPOGRAPHY_EYEBROW_UPPERCASE } from '../tokens/type-scale.ts';

export interface MenuScrollProps {
  removeScroll?: boolean;
  maxMenuNumberInView?: number;
  /** Class of the options. */
  menuItemClassName?: string;
  /** Class of the element in the list that contains the options. */
  menuItemParentClassName?: string;
}

export interface TavloMenuListProps extends Omit<MenuListProps, 'ref'> {
  /** A fixed maximum height that replaces the computed one. Numbers are pixels. */
  maxMenuHeight?: number | string;
  menuScrollProps?: MenuScrollProps;
  /** Doesn't scroll to the selected option when the list opens. */
  startsAtTop?: boolean;
  ref?: RefObject<HTMLUListElement | null>;
}

/** A list of options. Its height shows at most the first five, and is computed only when the list opens. */
export function TavloMenuList({
  maxMenuHeight,
  menuScrollProps = {},
  startsAtTop = false,
  style,
  ref,
  ...others
}: TavloMenuListProps) {
  const own = useRef<HTMLUListElement>(null);
  const list = ref ?? own;
  // biome-ignore lint/correctness/useExhaustiveDependencies: options that are added or removed later don't change the height
  useLayoutEffect(() => {
    if (maxMenuHeight || menuScrollProps.removeScroll || !list.current) return;
    list.current.style.maxHeight = `${heightInView(list.current, menuScrollProps)}px`;
  }, []);
  // Runs after the popper has adjusted the list's height to the window.
  // biome-ignore lint/correctness/useExhaustiveDependencies: after that, only the user scrolls the list
  useEffect(() => {
    if (!startsAtTop && list.current) showChosen(list.current);
  }, []);
  return (
    <LocalTheme theme={theme}>
      <MenuList
        role="listbox"
        {...others}
        ref={list}
        style={{ ...(maxMenuHeight ? { maxHeight: maxMenuHeight } : {}), ...style }}
      />
    </LocalTheme>
  );
}

function showChosen(list: HTMLElement): void {
  const chosen = list.querySelector<HTMLElement>('[aria-selected="true"]');
  if (!chosen || chosen.offsetTop + chosen.offsetHeight <= list.clientHeight) return;
  list.scrollTop = chosen.offsetTop - (list.clientHeight - chosen.offsetHeight) / 2;
}

function heightInView(list: HTMLElement, settings: MenuScrollProps): number {
  const { maxMenuNumberInView = 5, menuItemClassName = 'TavloMenuItem-root', menuItemParentClassName } = settings;
  const parent = menuItemParentClassName && list.querySelector<HTMLElement>(`.${CSS.escape(menuItemParentClassName)}`);
  const container = parent || list;
  const options = [...container.children].filter((child) => child.classList.contains(menuItemClassName));
  const last = options[Math.min(maxMenuNumberInView, options.length) - 1] as HTMLElement | undefined;
  return last ? last.offsetTop + last.clientHeight + 4 + offsetBelow(list, container) : 0;
}

function offsetBelow(list: HTMLElement, inner: HTMLElement): number {
  let offset = 0;
  for (let element: HTMLElement | null = inner; element && element !== list; element = element.parentElement) {
    offset += element.offsetTop;
  }
  return offset;
}

const theme: ThemeFragment = {
  components: {
    MuiList: {
      styleOverrides: {
        root: {
          display: 'flex',
          flexDirection: 'column',
          boxSizing: 'border-box',
          padding: '2px 0',
          overflowX: 'hidden',
          overflowY: 'auto',
          outline: 'none',
          '& > *': { flexShrink: 0 },
          '& > .MuiTypography-root': { ...QUILVANE_TYPOGRAPHY_EYEBROW_UPPERCASE, margin: 0, padding: '6px 16px' },
          '& > .MuiDivider-root': { borderColor: QUILVANE_NEUTRAL_DARK_GREY, margin: '6px 0' },
        },
      },
    },
  },
};
