import { ClipboardResult, type WhiteboardSDK } from '#whiteboard';
import { boardStore } from '../board/board-state.ts';

/** Puts on the board what was copied last, here or in another program, or says why it can't. */
export async function pasteOnBoard({ clipboard }: WhiteboardSDK): Promise<void> {
  if ((await clipboard.paste()) !== ClipboardResult.Failure) return;
  const problem = { name: '', reason: 'clipboardForbidden' } as const;
  boardStore.setState(({ fileProblems }) => ({ fileProblems: [...fileProblems, problem] }));
}
