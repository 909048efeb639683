/** What a page may ask of the core. Files lie in a small file system of its own, by path. */
export interface CoreCalls {
  writeFile(path: string, bytes: Uint8Array<ArrayBuffer>): void;
  /** Runs a list of arguments, and answers the exit code: 0 when the output is there. */
  exec(args: readonly string[]): Promise<number>;
  readFile(path: string): Uint8Array<ArrayBuffer>;
  deleteFile(path: string): void;
}

export interface CoreQuestion {
  readonly id: number;
  readonly call: keyof CoreCalls;
  readonly args: readonly unknown[];
}

/** The answer to a question, what has gone wrong with it, or how far the running conversion is. */
export type CoreMessage =
  | { readonly id: number; readonly answer: unknown }
  | { readonly id: number; readonly problem: string }
  | { readonly progress: number };
