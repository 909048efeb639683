/*
 * Draws a button with a popup list of options and reports the choice through `onChange`. The
 * selection comes from the `value` prop, so the parent must store the new value for it to show.
 * Opening renders the menu, and an effect then waits a frame to measure it, pick its side and
 * focus the selected option. From then on the real DOM focus moves between the option buttons, and
 * `active` follows it. Choosing an option or pressing a back key returns the focus to the trigger,
 * while a press outside leaves it alone.
 */
import { type KeyboardEvent, useCallback, useEffect, useId, useLayoutEffect, useRef, useState } from 'react';
import { classes } from '#design';
import type { Direction } from '#i18n';
import { DropdownArrowIcon } from '../icons.tsx';
import { useClickOutside } from './use-click-outside.ts';
import './dropdown.css';

export interface DropdownOption<Value extends string | number = string | number> {
  /** Also identifies the option. */
  value: Value;
  label: string;
  disabled?: boolean;
}

export interface InteractiveDropdownProps<Value extends string | number> {
  value: Value;
  options: readonly DropdownOption<Value>[];
  onChange: (value: Value) => void;
  disabled?: boolean;
  /** If true, arrow keys don't open the menu, because the parent uses them to move the focus. */
  activationRequired?: boolean;
  ariaLabel?: string;
  /** Id of the element that labels the control. */
  ariaLabelledBy?: string;
  className?: string;
  triggerClassName?: string;
  valueClassName?: string;
  menuClassName?: string;
  listClassName?: string;
  itemClassName?: string;
}

/**
 * A select. It cancels all keys that it handles. An open menu also stops Escape and Backspace, so that the first press
 * closes only the menu, and the next one reaches the surrounding panel.
 */
export function InteractiveDropdown<Value extends string | number>({
  value,
  options,
  onChange,
  disabled = false,
  activationRequired = false,
  ariaLabel,
  ariaLabelledBy,
  className,
  triggerClassName,
  valueClassName,
  menuClassName,
  listClassName,
  itemClassName,
}: InteractiveDropdownProps<Value>) {
  const root = useRef<HTMLDivElement>(null);
  const trigger = useRef<HTMLButtonElement>(null);
  const menu = useRef<HTMLDivElement>(null);
  // Joined to the outer label's id in `aria-labelledby`, so that a screen reader reads the label
  // and then the chosen value.
  const triggerId = useId();
  const listId = useId();
  // `findIndex` gives -1 for an unknown value, which becomes 0. The trigger then shows the first
  // option's label, or nothing if there are no options.
  const selected = Math.max(
    0,
    options.findIndex((option) => option.value === value),
  );
  const [open, setOpen] = useState(false);
  // Index from which the keys move and which Enter or Space chooses. Hovering changes it too,
  // without moving the focus.
  const [active, setActive] = useState(selected);
  const [menuOnTop, setMenuOnTop] = useState(false);
  const direction = useOuterDirection(root);

  useEffect(() => setActive(selected), [selected]);

  // Each option renders exactly one button, so a button's position in the menu equals its option's
  // index. Gives undefined while the menu is closed.
  const itemAt = useCallback((index: number) => menu.current?.querySelectorAll('button')[index], []);

  // Resets the side as well, so that the next opening starts below the trigger and is measured
  // anew.
  const close = useCallback((refocus: boolean) => {
    setOpen(false);
    setMenuOnTop(false);
    if (refocus) requestAnimationFrame(() => trigger.current?.focus());
  }, []);
  // The root contains both trigger and menu, so presses on them don't count as outside. The
  // callback is memoized because a new one would make the hook register its listener again.
  useClickOutside(
    root,
    open,
    useCallback(() => close(false), [close]),
  );

  // The menu exists only after the render with `open` set, so it can't be measured or focused
  // earlier. Closing before the frame cancels it.
  useEffect(() => {
    if (!open) return;
    const frame = requestAnimationFrame(() => {
      if (root.current && menu.current) setMenuOnTop(fitsOnlyAbove(root.current, menu.current));
      itemAt(selected)?.focus();
    });
    return () => cancelAnimationFrame(frame);
  }, [open, selected, itemAt]);

  const openAt = (index: number) => {
    setActive(index);
    setOpen(true);
  };
  // Stops at the ends instead of wrapping: with 4 options, moving down from 3 gives 4, which is
  // cut to 3, and moving up from 0 stays at 0.
  const moveTo = (index: number) => {
    const target = Math.min(Math.max(index, 0), options.length - 1);
    setActive(target);
    requestAnimationFrame(() => itemAt(target)?.focus());
  };
  // A disabled option or a missing index changes nothing and leaves the menu open. Choosing the
  // current option again still calls `onChange`.
  const choose = (index: number) => {
    const option = options[index];
    if (!option || option.disabled) return;
    onChange(option.value);
    setActive(index);
    close(true);
  };

  /** Returns whether it has closed the menu. */
  const handleBack = (event: KeyboardEvent) => {
    if (!open || (event.key !== 'Escape' && event.key !== 'Backspace')) return false;
    event.preventDefault();
    event.stopPropagation();
    close(true);
    return true;
  };

  const handleTriggerKey = (event: KeyboardEvent) => {
    if (disabled || handleBack(event)) return;
    if (event.key === 'Tab' && open) {
      moveTo(active + (event.shiftKey ? -1 : 1));
    } else if (isArrow(event.key) && !activationRequired) {
      openAt(selected);
    } else if (isActivation(event.key)) {
      if (open) setOpen(false);
      else openAt(selected);
    } else return;
    // Without this, Enter would also click the button, and `onClick` would toggle the menu a
    // second time. Keys that aren't handled return earlier and keep their normal effect, such as
    // Tab on a closed dropdown.
    event.preventDefault();
  };

  const handleListKey = (event: KeyboardEvent) => {
    if (handleBack(event)) return;
    const target = {
      Tab: active + (event.shiftKey ? -1 : 1),
      ArrowDown: active + 1,
      ArrowUp: active - 1,
      Home: 0,
      End: options.length - 1,
    }[event.key];
    // Compares with undefined because 0 is a valid target, for example for Home.
    if (target !== undefined) moveTo(target);
    else if (isActivation(event.key)) choose(active);
    else return;
    event.preventDefault();
  };

  return (
    <div ref={root} dir={direction} className={classes('interactive-dropdown', className, disabled && 'is-disabled')}>
      <button
        ref={trigger}
        id={triggerId}
        type="button"
        className={classes(
          'interactive-dropdown-trigger',
          open && 'is-open',
          disabled && 'is-disabled',
          triggerClassName,
        )}
        disabled={disabled}
        aria-disabled={disabled || undefined}
        aria-expanded={open}
        aria-haspopup="listbox"
        aria-controls={open ? listId : undefined}
        aria-label={ariaLabel}
        aria-labelledby={ariaLabelledBy && `${ariaLabelledBy} ${triggerId}`}
        onClick={() => (open ? close(false) : openAt(selected))}
        onKeyDown={handleTriggerKey}
      >
        <span className={valueClassName}>{options[selected]?.label}</span>
        <DropdownArrowIcon />
      </button>
      {open && (
        <div
          ref={menu}
          dir={direction}
          className={classes('interactive-dropdown-menu', menuOnTop && 'menu-on-top', menuClassName)}
        >
          <ul
            id={listId}
            // biome-ignore lint/a11y/noNoninteractiveElementToInteractiveRole: its items contain the options
            role="listbox"
            aria-label={ariaLabel}
            aria-labelledby={ariaLabelledBy}
            className={classes('interactive-dropdown-list', listClassName)}
            onKeyDown={handleListKey}
          >
            {options.map((option, index) => (
              <li key={option.value} role="presentation">
                <button
                  type="button"
                  role="option"
                  aria-selected={option.value === value}
                  className={classes(
                    'interactive-dropdown-item',
                    option.value === value && 'is-selected',
                    option.disabled && 'is-disabled',
                    itemClassName,
                  )}
                  disabled={option.disabled}
                  onFocus={() => setActive(index)}
                  onPointerEnter={() => setActive(index)}
                  onClick={() => choose(index)}
                >
                  {option.label}
                </button>
              </li>
            ))}
          </ul>
        </div>
      )}
    </div>
  );
}

/**
 * The text direction of the surrounding page, which may change after the control was rendered, when the language is
 * known.
 */
function useOuterDirection(root: { current: HTMLElement | null }): Direction {
  const [direction, setDirection] = useState<Direction>('ltr');
  // Has no dependency list, so it checks again after each render; setting an unchanged direction
  // doesn't cause an endless loop. The search starts at the parent because the root has a `dir` of
  // its own, which would be found first.
  useLayoutEffect(() => {
    const container = root.current?.parentElement;
    if (!container) return;
    const given = container.closest('[dir]')?.getAttribute('dir');
    // Without an explicit direction, for example with `dir="auto"`, the computed style decides.
    const found = given === 'rtl' || given === 'ltr' ? given : getComputedStyle(container).direction;
    setDirection(found === 'rtl' ? 'rtl' : 'ltr');
  });
  return direction;
}

/**
 * In a window 800 high, with a trigger from 500 to 540 and a menu of 300, 260 remain below. That
 * is less than 308, and 500 above is more, so the menu goes on top. If neither side has enough
 * room, the larger one wins.
 */
function fitsOnlyAbove(root: HTMLElement, menu: HTMLElement): boolean {
  const { top, bottom } = root.getBoundingClientRect();
  const below = window.innerHeight - bottom;
  return below < menu.offsetHeight + 8 && top > below;
}

function isArrow(key: string): boolean {
  return key === 'ArrowDown' || key === 'ArrowUp';
}

function isActivation(key: string): boolean {
  return key === 'Enter' || key === ' ';
}
