import { VisuallyHidden } from '#design';
import { useFormatter } from '#i18n/whiteboard';
import { useBoard, useBoardState } from '../board/index.ts';
import { useObjectNames } from './use-object-names.ts';

/** Tells screen readers what is selected. */
export function SelectionStatus() {
  const { formatMessage } = useFormatter();
  const nameOf = useObjectNames();
  const { board, state: selected = [] } = useBoard(({ editor }) => editor.selectedObjects);
  const [first] = selected;
  const text = selected.length === 1 ? board.sdk.editor.selectionPlainText : undefined;
  return (
    <VisuallyHidden role="status">
      {first && (
        // With the key, another object of the same type is announced as well.
        <span key={first.uniqueId}>
          {formatMessage({ id: 'selected' }, { name: nameOf(selected.map(({ type }) => ({ type, text }))) })}
        </span>
      )}
    </VisuallyHidden>
  );
}

/** Tells screen readers what the teacher has just deleted, and what an undo or a redo has changed. */
export function EditStatus() {
  const { formatMessage } = useFormatter();
  const nameOf = useObjectNames();
  const edited = useBoardState((state) => state.edited);
  return (
    <VisuallyHidden role="status">
      {edited && (
        <span key={edited.id}>
          {formatMessage({ id: `edited.${edited.change}` }, { name: nameOf(edited.objects) })}
        </span>
      )}
    </VisuallyHidden>
  );
}
