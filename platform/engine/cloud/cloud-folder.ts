/**
 * A teacher's own folder in the cloud's store. Whatever fails rejects, with a `NotSignedInError` once she isn't signed in any
 * more; a transfer that ends early has changed nothing.
 */
export interface CloudFolder {
  /** Whose it is, for as long as it is there. */
  readonly owner: string;
  /** The names of all files, however many there are. */
  list(): Promise<readonly string[]>;
  /** Takes the place of a file of that name. `progress` is told whole numbers from 0 to 100. */
  upload(name: string, content: Blob, progress?: (percent: number) => void): Promise<void>;
  download(name: string, progress?: (percent: number) => void): Promise<Blob>;
}

/** Nobody is signed in, or somebody else is by now. */
export class NotSignedInError extends Error {
  override readonly name = 'NotSignedInError';

  constructor() {
    super('The owner of this folder is not signed in');
  }
}
