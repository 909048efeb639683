import { ClipboardResult, type WhiteboardSDK } from '#whiteboard';
import { boardStore } from '../board/board-state.ts';

/** Pastes onto the board, or reports why that isn't possible. */
export async function pasteOnBoard({ clipboard }: WhiteboardSDK): Promise<void> {
  if ((await clipboard.paste()) !== ClipboardResult.Failure) return;
  const problem = { name: '', reason: 'clipboardForbidden' } as const;
  boardStore.setState(({ fileProblems }) => ({ fileProblems: [...fileProblems, problem] }));
}
