import { GraphicObjectKind, type PlaceholderRecord, PlaceholderType } from '#platform/engine';
import type { WhiteboardSDK } from '#whiteboard';

/** What comes into a placeholder when the teacher taps it, where that needs no file. */
const contents: readonly (readonly [accepts: PlaceholderType, kind: GraphicObjectKind])[] = [
  [PlaceholderType.Text, GraphicObjectKind.Text],
  [PlaceholderType.Equation, GraphicObjectKind.Equation],
];

/** Lets the teacher write where a placeholder waits for that. */
export async function fillPlaceholder(sdk: WhiteboardSDK, id: string): Promise<void> {
  const placeholder = sdk.editor.getObjectMetadataFor(id) as PlaceholderRecord | undefined;
  const type = contents.find(([accepts]) => placeholder && (placeholder.accepts & accepts) !== 0)?.[1];
  if (type !== undefined) await sdk.import.insertGraphicObjectsForPlaceholder([{ type, shouldActivate: true }], id);
}
