import { VisuallyHidden } from '#design';
import { useFormatter, type WhiteboardMessageId } from '#i18n/whiteboard';
import { WhiteboardObjectType } from '#whiteboard';
import { useBoardState } from '../board/index.ts';

const names: Readonly<Record<WhiteboardObjectType, WhiteboardMessageId>> = {
  [WhiteboardObjectType.Audio]: 'insert.audio',
  [WhiteboardObjectType.Browser]: 'placeholder.browser',
  [WhiteboardObjectType.Document]: 'object.document',
  [WhiteboardObjectType.Drawing]: 'object.drawing',
  [WhiteboardObjectType.Equation]: 'insert.equation',
  [WhiteboardObjectType.Group]: 'object.group',
  [WhiteboardObjectType.Image]: 'object.image',
  [WhiteboardObjectType.Model3D]: 'object.model',
  // Rulers and other instruments have this type too.
  [WhiteboardObjectType.Placeholder]: 'object.other',
  [WhiteboardObjectType.Shape]: 'object.shape',
  [WhiteboardObjectType.Text]: 'tool.text',
  [WhiteboardObjectType.Video]: 'insert.video',
};

/** Tells screen readers what is selected. */
export function SelectionStatus() {
  const { formatMessage } = useFormatter();
  const objects = useBoardState(({ editor }) => editor.selectedObjects) ?? [];
  const [first] = objects;
  const count = objects.length;
  return (
    <VisuallyHidden role="status">
      {first && (
        // With the key, another object of the same type is announced as well.
        <span key={first.uniqueId}>
          {count === 1
            ? formatMessage({ id: 'selected.one' }, { name: formatMessage({ id: names[first.type] }) })
            : formatMessage({ id: 'selected.many' }, { count })}
        </span>
      )}
    </VisuallyHidden>
  );
}
