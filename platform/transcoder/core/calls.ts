/** The core's functions for a page. Files are in a small file system of its own, by path. */
export interface CoreCalls {
  writeFile(path: string, bytes: Uint8Array<ArrayBuffer>): void;
  /** Runs a list of arguments. Resolves to the exit code, which is 0 if the output was written. */
  exec(args: readonly string[]): Promise<number>;
  readFile(path: string): Uint8Array<ArrayBuffer>;
  deleteFile(path: string): void;
}

export interface CoreQuestion {
  readonly id: number;
  readonly call: keyof CoreCalls;
  readonly args: readonly unknown[];
}

/** The answer to a call, its error, or the progress of the running conversion. */
export type CoreMessage =
  | { readonly id: number; readonly answer: unknown }
  | { readonly id: number; readonly problem: string }
  | { readonly progress: number };
