/** A teacher's own folder in the cloud's store. Whatever fails rejects; a transfer that ends early has changed nothing. */
export interface CloudFolder {
  /** The names of all files, however many there are. */
  list(): Promise<readonly string[]>;
  /** Takes the place of a file of that name. `progress` is told whole numbers from 0 to 100. */
  upload(name: string, bytes: Uint8Array<ArrayBuffer>, progress?: (percent: number) => void): Promise<void>;
  download(name: string, progress?: (percent: number) => void): Promise<Uint8Array<ArrayBuffer>>;
}
