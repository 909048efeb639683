/*
 * Shows three working menus, then a list of items that is always open and displays each item state
 * side by side. In the working menus the button that was clicked is stored as the anchor. That one
 * value says both whether the menu is open and where it stands, so the two can't disagree; null
 * means closed.
 */
import { useState } from 'react';
import { TavloButton, TavloMenu, TavloMenuItem, TavloMenuList, TavloTypography } from '../index.ts';
import { Row } from './frame/row.tsx';

export const title = 'Menu';

/**
 * The names double as keys and as the values compared when choosing and deleting, so each may
 * occur only once.
 */
const names = ['Ada', 'Grace', 'Katherine', 'Margaret', 'Radia', 'Sophie', 'Hedy'];

export default function MenuStates() {
  return (
    <>
      <Row caption="live">
        <ActionMenu />
        <CheckableMenu />
        <DeletableMenu />
      </Row>
      <Row caption="items">
        <TavloMenuList menuScrollProps={{ removeScroll: true }} aria-label="Items" style={{ width: 240 }}>
          <TavloTypography component="li" role="presentation">
            Heading
          </TavloTypography>
          <TavloMenuItem>Plain</TavloMenuItem>
          <TavloMenuItem selected>Selected</TavloMenuItem>
          <TavloMenuItem isActiveDescendent>Highlighted</TavloMenuItem>
          <TavloMenuItem disabled>Disabled</TavloMenuItem>
          <TavloMenuItem prefixIcon={<i className="icon-check" />}>Icon before</TavloMenuItem>
          <TavloMenuItem suffixIcon={<i className="icon-check" />}>Icon after</TavloMenuItem>
          <TavloMenuItem checkable selected onCloseRequest={() => {}}>
            Checked
          </TavloMenuItem>
          <TavloMenuItem checkable onCloseRequest={() => {}}>
            Not checked, with a text that takes two lines
          </TavloMenuItem>
          <TavloMenuItem deletable deleteBtnHasFocus>
            Delete focused
          </TavloMenuItem>
        </TavloMenuList>
      </Row>
    </>
  );
}

/**
 * Choosing one name sets the button's text and closes the menu.
 */
function ActionMenu() {
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  const [chosen, setChosen] = useState('Ada');
  // Puts the focus back on the button, so that keyboard users go on from where they were. `anchor`
  // is null when the menu is already closed, and then there is nothing to focus.
  const close = () => {
    anchor?.focus();
    setAnchor(null);
  };
  return (
    <>
      <TavloButton id="menu-single" onClick={(event) => setAnchor(anchor ? null : event.currentTarget)}>
        {chosen}
      </TavloButton>
      <TavloMenu open={Boolean(anchor)} anchorEl={anchor} onClose={close} verticalOffset={4} aria-label="Name">
        {names.map((name) => (
          <TavloMenuItem
            key={name}
            selected={name === chosen}
            onClick={() => {
              // Both updates come from one click, so React renders once, with the new name and the
              // closed menu.
              setChosen(name);
              close();
            }}
          >
            {name}
          </TavloMenuItem>
        ))}
      </TavloMenu>
    </>
  );
}

/**
 * Several names can be chosen, so a click on an item toggles it and leaves the menu open; it
 * closes through `onClose` or an item's `onCloseRequest`. From `['Grace']`, a click on Ada gives
 * `['Grace', 'Ada']` and the button reads `2 chosen`; a click on Grace then leaves `['Ada']`.
 */
function CheckableMenu() {
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  // In the order of choosing, not of the menu. It is replaced by a new array at each click, never
  // changed in place, since React would not render again for the same array.
  const [chosen, setChosen] = useState<readonly string[]>(['Grace']);
  const close = () => {
    anchor?.focus();
    setAnchor(null);
  };
  return (
    <>
      <TavloButton id="menu-checkable" onClick={(event) => setAnchor(anchor ? null : event.currentTarget)}>
        {`${chosen.length} chosen`}
      </TavloButton>
      <TavloMenu open={Boolean(anchor)} anchorEl={anchor} onClose={close} title="Who is here">
        {names.slice(0, 4).map((name) => (
          <TavloMenuItem
            key={name}
            checkable
            selected={chosen.includes(name)}
            onCloseRequest={close}
            onClick={() =>
              setChosen(chosen.includes(name) ? chosen.filter((other) => other !== name) : [...chosen, name])
            }
          >
            {name}
          </TavloMenuItem>
        ))}
      </TavloMenu>
    </>
  );
}

/**
 * Items can be removed for good while the menu is open. `onDelete` hands back the item's `value`,
 * which is the name, and the filter drops it: deleting Grace from Ada, Grace and Katherine leaves
 * `2 lists` on the button.
 */
function DeletableMenu() {
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  // A copy of the first three names, so deleting here doesn't touch the list the other menus use.
  const [left, setLeft] = useState(names.slice(0, 3));
  return (
    <>
      <TavloButton id="menu-deletable" onClick={(event) => setAnchor(anchor ? null : event.currentTarget)}>
        {`${left.length} lists`}
      </TavloButton>
      <TavloMenu open={Boolean(anchor)} anchorEl={anchor} onClose={() => setAnchor(null)} aria-label="Lists">
        {left.map((name) => (
          <TavloMenuItem
            key={name}
            value={name}
            deletable
            onDelete={(deleted) => setLeft(left.filter((other) => other !== deleted))}
            onCloseRequest={() => setAnchor(null)}
          >
            {name}
          </TavloMenuItem>
        ))}
      </TavloMenu>
    </>
  );
}
