import { ClipboardResult } from '#whiteboard';
import type { Board } from '../board/board.ts';

/** Pastes onto the board, or reports why that isn't possible. */
export async function pasteOnBoard({ sdk, files }: Board): Promise<void> {
  if ((await sdk.clipboard.paste()) === ClipboardResult.Failure) files.report('clipboardForbidden');
}
