/** The engine's files: bytes by path, for as long as the engine lives. */
export class FileSystem {
  readonly #files = new Map<string, Uint8Array>();

  writeFile(path: string, bytes: Uint8Array): void {
    this.#files.set(path, bytes);
  }

  readFile(path: string): Uint8Array {
    const bytes = this.#files.get(path);
    if (!bytes) throw new Error(`The engine has no file ${path}`);
    return bytes;
  }

  unlink(path: string): void {
    this.#files.delete(path);
  }
}
