import type { MessageCatalog } from '#i18n';
import { type WhiteboardMessageId, whiteboardMessages } from '#i18n/whiteboard';
import { LocalizableString as Text } from '#whiteboard';

/** Texts that the engine shows on a board or in a message. */
const ids: Readonly<Partial<Record<string, WhiteboardMessageId>>> = {
  [Text.PlaceholderView_DoubleTapToInsert]: 'placeholder.tap',
  [Text.PlaceholderView_Insert_ImageOrVideo]: 'placeholder.imageOrVideo',
  [Text.PlaceholderView_Insert_FileOrDocument]: 'placeholder.document',
  [Text.PlaceholderView_Insert_Clipart]: 'placeholder.clipart',
  [Text.PlaceholderView_Insert_Browser]: 'placeholder.browser',
  [Text.PlaceholderView_Insert_NewVideo]: 'placeholder.newVideo',
  [Text.PlaceholderView_Insert_NewImage]: 'placeholder.newImage',
  [Text.PlaceholderView_Insert_Text]: 'tool.text',
  [Text.PlaceholderView_Insert_NewAudio]: 'placeholder.newAudio',
  [Text.PlaceholderView_Insert_Audio]: 'placeholder.audio',
  [Text.PlaceholderView_Insert_Equation]: 'insert.equation',
  [Text.PlaceholderView_Insert_Placeholder]: 'placeholder.other',
};

let texts: MessageCatalog | undefined;

export async function readEngineTexts(locale: string): Promise<void> {
  texts = await whiteboardMessages.texts(locale);
}

/** Returns one of the engine's texts in the language of the page, or undefined until that is loaded. */
export function localizeEngineText(text: string): string | undefined {
  const id = ids[text];
  return id && texts?.[id];
}
