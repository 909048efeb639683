/*
 * Turns the rows from the select's hook into menu items, dividers and group headers, or into a
 * single note if there are no rows. It holds no state: `select` says what is shown, chosen and
 * highlighted, and a click goes back through `select.choose`. The focus stays in the text field,
 * so the highlight is only a matching id. That id must equal the id of the rendered item, because
 * `KeepInView` looks the item up by it to scroll the list.
 */
import Divider from '@mui/material/Divider';
import ListSubheader from '@mui/material/ListSubheader';
import { type ReactNode, useEffect } from 'react';
import { useFormatter } from '#i18n/design';
import { aboveFieldName } from '../menu/above-field-name.ts';
import { TavloMenu } from '../menu/menu.tsx';
import { TavloMenuItem } from '../menu/menu-item.tsx';
import { type AnyOption, optionLabel, optionValue, prefixIconOf } from '../menu/select-option.ts';
import { groupHeaderLook } from './field-look.ts';
import type { TavloInputSelectProps } from './props.ts';
import type { useInputSelect } from './use-input-select.ts';

interface Props<Option extends AnyOption>
  extends Pick<
    TavloInputSelectProps<Option>,
    'id' | 'multiSelect' | 'getOptionDisabled' | 'maxMenuHeight' | 'disableCloseOnWindowResize'
  > {
  /**
   * Derived from the hook, so the two can't drift apart.
   */
  select: ReturnType<typeof useInputSelect<Option>>;
  anchorEl: HTMLElement | null;
  onClose: () => void;
}

export function OptionList<Option extends AnyOption>({
  id,
  select,
  multiSelect,
  getOptionDisabled,
  maxMenuHeight,
  disableCloseOnWindowResize,
  anchorEl,
  onClose,
}: Props<Option>) {
  const { locale } = useFormatter();
  const { rows, keys, activeOptionId } = select;
  // Dividers and headers are left out, to agree with `posInSet`. A blank option and three others
  // give a size of 4 and the positions 1 to 4.
  const setSize = rows.filter((row) => row.kind === 'option').length;
  return (
    <TavloMenu
      // The list computes its height when it mounts, so a list of a different length must mount again.
      key={select.visibleOptions.length}
      id={`menu-${id}`}
      open={select.listShown}
      anchorEl={anchorEl}
      onClose={onClose}
      fullWidth
      modifiers={aboveFieldName}
      maxMenuHeight={maxMenuHeight}
      // Search results are shown from the first match.
      startsAtTop={select.useInputAsFilter}
      disableCloseOnWindowResize={disableCloseOnWindowResize}
      ariaProps={{ 'aria-multiselectable': Boolean(multiSelect) }}
      // Keeps the focus in the text field when an option is clicked.
      onMouseDown={(event) => event.preventDefault()}
    >
      {rows.length === 0 && (
        <TavloMenuItem
          id={`${id}-noOptions`}
          role="presentation"
          className="TavloInputSelectItem-root"
          clickable={false}
          isActiveDescendent={activeOptionId === `${id}-noOptions`}
        >
          {select.noOptionsText}
        </TavloMenuItem>
      )}
      {rows.map((row) => {
        if (row.kind === 'divider') return <Divider key={row.id} id={row.id} component="li" aria-hidden />;
        // The locale matters for the capitals: in Turkish, "i" becomes "İ".
        if (row.kind === 'group') {
          return (
            <ListSubheader
              key={row.id}
              id={row.id}
              role="presentation"
              className="SelectGroupItem-root"
              disableSticky
              disableGutters
              sx={groupHeaderLook}
            >
              {row.name.toLocaleUpperCase(locale)}
            </ListSubheader>
          );
        }
        // `row.id` is the React key, the DOM id and the value compared with `activeOptionId`.
        // Without `getOptionDisabled` no option is disabled.
        return (
          <TavloMenuItem
            key={row.id}
            id={row.id}
            className="TavloInputSelectItem-root"
            value={optionValue(row.option, keys)}
            selected={select.isChosen(row.option)}
            checkable={multiSelect}
            disabled={getOptionDisabled?.(row.option)}
            prefixIcon={hasIcon(row.option) && <PrefixIcon icon={prefixIconOf(row.option)} />}
            isActiveDescendent={row.id === activeOptionId}
            aria-posinset={row.posInSet}
            aria-setsize={setSize}
            onClick={(event) => select.choose(row.option, event)}
            onCloseRequest={nothing}
          >
            {optionLabel(row.option, keys)}
          </TavloMenuItem>
        );
      })}
      <KeepInView id={activeOptionId} />
    </TavloMenu>
  );
}

/** Shows an icon. A text is a class name of the icon font. */
export function PrefixIcon({ icon }: { icon: ReactNode }) {
  return typeof icon === 'string' ? <i className={icon} title={icon} /> : icon;
}

/**
 * A `PrefixIcon` element is truthy even when it draws nothing, so the item needs this check to
 * learn that there is no icon.
 */
function hasIcon(option: AnyOption): boolean {
  return Boolean(prefixIconOf(option));
}

/** The text field closes the list itself. */
function nothing() {}

/**
 * Scrolls the list to the highlighted option. This is a component inside the list, so that its effect runs after the
 * list has rendered.
 */
function KeepInView({ id }: { id: string | undefined }) {
  // Runs when the highlight changes, not at each render, so a list scrolled by hand stays where it
  // is.
  useEffect(() => {
    // Without a highlight, or when no element has the id, nothing is scrolled.
    const option = id === undefined ? null : document.getElementById(id);
    // The direct parent is taken as the scrolling element, so options must not be wrapped in
    // another element.
    const list = option?.parentElement;
    if (!option || !list) return;
    // `offsetTop` counts from the nearest positioned ancestor. Comparing it with `scrollTop`
    // relies on the list being that ancestor.
    const top = option.offsetTop;
    const bottom = top + option.offsetHeight;
    // An option from 300 to 340 in a list 200 high, scrolled to 0, lies below the visible part.
    // The list scrolls to 340 + 4 - 200 = 144, which leaves 4 pixels below the option.
    if (bottom > list.scrollTop + list.clientHeight) {
      list.scrollTo({ top: bottom + 4 - list.clientHeight, behavior: 'smooth' });
    } else if (top < list.scrollTop) {
      // Leaves the same gap above. For an option at 0 the target is -4, which the browser treats
      // as 0.
      list.scrollTo({ top: top - 4, behavior: 'smooth' });
    }
  }, [id]);
  // The component exists only for its effect.
  return null;
}
