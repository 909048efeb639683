import type { FileSystem } from '../api/file-system.ts';

/** Functions that the engine calls about its files. None of them throws. */
export function fileHooks(files: Pick<FileSystem, 'writeFile'>) {
  return {
    /** Returns 1 once the bytes are written, and 0 if they can't be. */
    WriteBufferToFile(bytes: Uint8Array, path: string): 0 | 1 {
      try {
        files.writeFile(path, bytes);
        return 1;
      } catch (error) {
        console.error(`WhiteboardSDK: FS.writeFile failed, path=${path}, error=${(error as Error).message}`);
        return 0;
      }
    },

    WriteBlobToFile(path: string, blob: Blob, callback: (isDone: boolean) => void): void {
      blob
        .arrayBuffer()
        .then((buffer) => files.writeFile(path, new Uint8Array(buffer)))
        .then(
          () => callback(true),
          () => callback(false),
        );
    },

    /** Throws an uncaught error in the page for the logs, while the engine goes on. */
    ReportZipReaderFailure(path: string, exists: number, size: number, magic: number): void {
      const sign = (magic >>> 0).toString(16).padStart(8, '0');
      const facts = `path=${path}, exists=${exists}, size=${size}, magic=0x${sign}, hidden=${document.hidden}`;
      setTimeout(() => {
        throw new Error(`WhiteboardSDK: zip reader failed, ${facts}`);
      }, 0);
    },
  };
}
