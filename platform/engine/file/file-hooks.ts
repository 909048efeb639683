import type { FileSystem } from '../door/file-system.ts';

/** What the engine asks the page about its files. None of it throws. */
export function fileHooks(files: Pick<FileSystem, 'writeFile'>) {
  return {
    /** Answers 1 once the bytes are there, and 0 when they can't be written. */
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

    /** Comes up as an error of the page that nobody has caught, while the engine goes on. */
    ReportZipReaderFailure(path: string, exists: number, size: number, magic: number): void {
      const sign = (magic >>> 0).toString(16).padStart(8, '0');
      const facts = `path=${path}, exists=${exists}, size=${size}, magic=0x${sign}, hidden=${document.hidden}`;
      setTimeout(() => {
        throw new Error(`WhiteboardSDK: zip reader failed, ${facts}`);
      }, 0);
    },
  };
}
