/** The engine's files in memory, by path. */
export class FileSystem {
  readonly #files = new Map<string, Uint8Array<ArrayBuffer> | Blob>();

  writeFile(path: string, bytes: Uint8Array): void {
    this.#files.set(path, bytes as Uint8Array<ArrayBuffer>);
  }

  /** Gives an existing file a path, without a copy of its bytes. Only `open` can read it. */
  link(path: string, file: Blob): void {
    this.#files.set(path, file);
  }

  readFile(path: string): Uint8Array<ArrayBuffer> {
    const file = this.#files.get(path);
    if (!(file instanceof Uint8Array)) throw new Error(`The engine has no file ${path}`);
    return file;
  }

  /** Returns a file as a blob of the given type. */
  open(path: string, type: string): Blob {
    const file = this.#files.get(path);
    if (!file) throw new Error(`The engine has no file ${path}`);
    return new Blob([file], { type });
  }

  unlink(path: string): void {
    this.#files.delete(path);
  }
}
