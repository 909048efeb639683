import { GraphicObjectKind, type PlaceholderRecord, PlaceholderType } from '#platform/engine';
import type { Board } from '../board/index.ts';
import { videoTypes } from './choose-files.ts';

/** What the teacher puts into each kind of placeholder: an object that she edits, or files of these types. */
const contents: readonly (readonly [accepts: PlaceholderType, content: GraphicObjectKind | readonly string[]])[] = [
  [PlaceholderType.Text, GraphicObjectKind.Text],
  [PlaceholderType.Equation, GraphicObjectKind.Equation],
  [PlaceholderType.Photos, ['image/*', ...videoTypes]],
  [PlaceholderType.Clipart | PlaceholderType.NewImage, ['image/*']],
  [PlaceholderType.NewVideo, videoTypes],
  [PlaceholderType.Audio | PlaceholderType.NewAudio, ['audio/*']],
];

/** Fills a placeholder when the teacher opens it. One for documents takes any file. */
export async function fillPlaceholder({ sdk, files }: Pick<Board, 'sdk' | 'files'>, id: string): Promise<void> {
  const placeholder = sdk.editor.getObjectMetadataFor(id) as PlaceholderRecord | undefined;
  if (!placeholder) return;
  const content = contents.find(([accepts]) => (placeholder.accepts & accepts) !== 0)?.[1];
  if (typeof content === 'number') {
    await sdk.import.insertGraphicObjectsForPlaceholder([{ type: content, shouldActivate: true }], id);
  } else await files.choose({ placeholder: id }, content);
}
