import { type ClipboardEvent, type KeyboardEvent, memo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { MAX_ITEMS, MIN_ITEMS } from '#common';
import { isComposing, TavloButton, TavloInput, TavloInteractiveIcon, TavloTypography } from '#design';
import { useFormatter } from '#i18n/spinner';
import { focusElement, isEligible } from '#webcommon';
import { ElementId, itemDeleteId, itemInputId } from '../element-id.ts';
import {
  type Draft,
  isWritten,
  linesOf,
  MAX_TEXT_LENGTH,
  nextColor,
  withAdded,
  withPasted,
  withRemoved,
  withTitle,
} from '../model/index.ts';
import { useSpinnerApp } from '../spinner-context.ts';
import { useShake } from './use-shake.ts';

/** One row for each item, one more while a new item is written, and the way to it. */
export function AddEditListItems({ draft }: { draft: Draft }) {
  const { formatMessage } = useFormatter();
  const { spinner } = useSpinnerApp();
  /** Each row for a new item has a number; with 0 there is none. */
  const [newRow, setNewRow] = useState(0);
  const items = draft.list.list_value;
  const isFull = items.length >= MAX_ITEMS;

  /** For what happens later: a row that looks the same isn't drawn again, and knows only an older list. */
  const current = () => {
    const now = spinner.store.getState().draft ?? draft;
    return { ...now, count: now.list.list_value.length };
  };
  const isUnwritten = (index: number) => {
    const item = current().list.list_value[index];
    return !item || !isWritten(item);
  };

  /** Drawn at once, so that no key is lost on the way to the next row. */
  function openNewRow(prepare = () => {}): void {
    flushSync(() => {
      prepare();
      setNewRow((last) => last + 1);
    });
    focusElement(document.getElementById(ElementId.newItemInput));
  }

  /** A new list is first written in the two rows that it begins with. */
  function addItem(): void {
    const unwritten = draft.isNew ? [0, 1].find(isUnwritten) : undefined;
    const written = (document.getElementById(ElementId.newItemInput) as HTMLInputElement | null)?.value.trim();
    if (unwritten !== undefined) focusElement(document.getElementById(itemInputId(unwritten)));
    else if (written) addAndGoOn(written);
    else openNewRow();
  }

  /** One item after the other is written in the new row, until the list is full. */
  function addAndGoOn(title: string): void {
    if (current().count + 1 < MAX_ITEMS) {
      openNewRow(() => addNew(title));
    } else {
      addNew(title);
      setNewRow(0);
    }
  }

  function enterIn(index: number, title: string): void {
    const done = document.getElementById(ElementId.saveListButton);
    const isRemoved = leave(index, title);
    // In the first row the next item has taken the place of one that is removed.
    if (index === 0 && isRemoved) return;
    if (!draft.isNew && isEligible(done)) focusElement(done);
    else if (index === 0) focusElement(document.getElementById(itemInputId(1)));
    else if (draft.isNew && ![0, 1].some(isUnwritten) && current().count < MAX_ITEMS) openNewRow();
    else if (isEligible(done)) focusElement(done);
  }

  /** A field that is left empty is no item, as long as two remain. True when it was removed. */
  function leave(index: number, title: string): boolean {
    if (title.trim() !== '' || current().count <= MIN_ITEMS) return false;
    spinner.changeDraft((now) => withRemoved(now, index));
    return true;
  }

  function paste(event: ClipboardEvent, position: number): void {
    const lines = linesOf(event.clipboardData.getData('text/plain'));
    // One line is ordinary typing.
    if (lines.length < 2) return;
    event.preventDefault();
    setNewRow(0);
    spinner.changeDraft((now) => withPasted(now, position, lines));
  }

  function addNew(title: string): void {
    if (title.trim()) spinner.changeDraft((now) => withAdded(now, title));
  }

  /** It becomes an item when it is left; until then it is kept like one. */
  function writeRow(row: string): void {
    spinner.changeDraft((now) => ({ ...now, row }));
  }

  const count = items.length + (newRow > 0 ? 1 : 0);
  return (
    <>
      <div id="text-field-box" className="editor-items">
        {items.map((item, index) => (
          <ItemRow
            // biome-ignore lint/suspicious/noArrayIndexKey: items have no identity, and the field follows its text
            key={index}
            id={itemInputId(index)}
            deleteId={itemDeleteId(index)}
            color={item.color}
            title={item.isUntouched ? '' : item.title}
            canDelete={items.length > MIN_ITEMS}
            onChange={(title) => spinner.changeDraft((now) => withTitle(now, index, title))}
            onEnter={(title) => enterIn(index, title)}
            onLeave={(title) => leave(index, title)}
            onPaste={(event) => paste(event, index)}
            onDelete={() => spinner.changeDraft((now) => withRemoved(now, index))}
          />
        ))}
        {newRow > 0 && (
          <ItemRow
            key={`new ${newRow}`}
            id={ElementId.newItemInput}
            deleteId={itemDeleteId(items.length + 1)}
            color={nextColor(draft)}
            title=""
            canDelete
            onChange={writeRow}
            onEnter={addAndGoOn}
            onLeave={(title) => {
              addNew(title);
              setNewRow(0);
            }}
            onPaste={(event) => paste(event, current().count)}
            onDelete={() => {
              writeRow('');
              setNewRow(0);
            }}
          />
        )}
      </div>
      <div className="editor-add">
        <TavloButton
          id="add-item-button"
          drawingStyle="text"
          colorTheme="grey"
          size="small"
          startIcon={<i className="icon-add" />}
          disabled={isFull}
          // Else the new row would first hear that it is left.
          onMouseDown={(event) => event.preventDefault()}
          onClick={addItem}
        >
          {formatMessage({ id: 'spinnerListItems.addItem' })}
        </TavloButton>
        <TavloTypography variant="body" id="AddItemRow-totalCount" dir="ltr">
          {count} / {MAX_ITEMS}
        </TavloTypography>
      </div>
      {draft.leftOut > 0 && (
        <div role="status">
          <TavloTypography variant="body">
            {formatMessage({ id: 'spinnerListItems.leftOut' }, { count: draft.leftOut, most: MAX_ITEMS })}
          </TavloTypography>
        </div>
      )}
    </>
  );
}

interface ItemRowProps {
  id: string;
  deleteId: string;
  color: string;
  title: string;
  canDelete: boolean;
  onChange?: (title: string) => void;
  onEnter: (title: string) => void;
  onLeave: (title: string) => void;
  onPaste: (event: ClipboardEvent) => void;
  onDelete: () => void;
}

/** With many items only the row in which somebody writes is drawn again. */
const ItemRow = memo(DrawnItemRow, (before, after) => looks.every((name) => before[name] === after[name]));
const looks = ['id', 'deleteId', 'color', 'title', 'canDelete'] as const;

function DrawnItemRow({
  id,
  deleteId,
  color,
  title,
  canDelete,
  onChange,
  onEnter,
  onLeave,
  onPaste,
  onDelete,
}: ItemRowProps) {
  const { formatMessage } = useFormatter();
  const [shakeRef, shakeAtLimit] = useShake();
  /** Enter has told already what leaving the field would tell. */
  const isTold = useRef(false);

  function press(event: KeyboardEvent<HTMLInputElement>): void {
    shakeAtLimit(event);
    if (event.key !== 'Enter' || isComposing(event)) return;
    // Else the key would also press the button that it leads to.
    event.preventDefault();
    isTold.current = true;
    onEnter(event.currentTarget.value);
    isTold.current = false;
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: keys give the focus to its parts without scrolling
    <div
      ref={shakeRef}
      className="editor-row"
      onFocus={(event) => event.currentTarget.scrollIntoView({ block: 'nearest' })}
    >
      <span className="editor-color" style={{ background: color }} />
      <TavloInput
        id={id}
        className="editor-field"
        value={title}
        fullWidth
        placeholder={title ? undefined : formatMessage({ id: 'spinnerListItems.enterListItem' })}
        inputProps={{
          id,
          maxLength: MAX_TEXT_LENGTH,
          autoComplete: 'off',
          'aria-label': formatMessage({ id: 'spinnerListItems.enterListItem' }),
          onKeyDown: press,
          onPasteCapture: onPaste,
        }}
        onChange={(event) => onChange?.(event.target.value)}
        onBlur={(event) => {
          if (!isTold.current) onLeave((event.target as HTMLInputElement).value);
        }}
      />
      <TavloInteractiveIcon
        id={deleteId}
        iconName="icon-delete"
        iconColor="text"
        hoverColor="purple"
        disabled={!canDelete}
        // The second click of a double click would take the next item, which has moved up.
        onClick={({ detail }) => detail !== 2 && onDelete()}
        ariaProps={{ onMouseDown: (event) => event.preventDefault() }}
      />
    </div>
  );
}
