import { useFormatter, type WhiteboardMessageId } from '#i18n/whiteboard';
import type { NamedObject } from '#platform/engine';
import { WhiteboardObjectType } from '#whiteboard';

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

const MAX_SPOKEN_LENGTH = 60;

/** Returns a function that names objects for screen readers: one with the beginning of its text, several by their count. */
export function useObjectNames(): (objects: readonly NamedObject[]) => string {
  const { formatMessage } = useFormatter();
  return ([first, ...others]) => {
    if (!first) return '';
    if (others.length > 0) return formatMessage({ id: 'object.many' }, { count: others.length + 1 });
    const text = first.text?.trim().slice(0, MAX_SPOKEN_LENGTH);
    return [formatMessage({ id: names[first.type] }), text].filter(Boolean).join(', ');
  };
}
