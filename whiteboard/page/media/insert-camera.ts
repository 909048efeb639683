import type { WhiteboardSDK } from '#whiteboard';
import { boardStore } from '../board/board-state.ts';

/** Puts the camera's video on the board, or reports why that isn't possible. */
export async function insertCamera(sdk: WhiteboardSDK): Promise<void> {
  try {
    await sdk.import.insertVideo({ shouldActivate: true });
  } catch (error) {
    console.warn('The camera can’t be used:', error);
    const isForbidden = (error as Partial<DOMException>).name === 'NotAllowedError';
    const problem = { name: '', reason: isForbidden ? 'cameraForbidden' : 'cameraMissing' } as const;
    boardStore.setState(({ fileProblems }) => ({ fileProblems: [...fileProblems, problem] }));
  }
}
