import type { Board } from '../board/board.ts';

/** Puts the camera's video on the board, or reports why that isn't possible. */
export async function insertCamera({ sdk, files }: Board): Promise<void> {
  try {
    await sdk.import.insertVideo({ shouldActivate: true });
  } catch (error) {
    console.warn('The camera can’t be used:', error);
    const isForbidden = (error as Partial<DOMException>).name === 'NotAllowedError';
    files.report(isForbidden ? 'cameraForbidden' : 'cameraMissing');
  }
}
