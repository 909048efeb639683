/** Where a teacher's boards lie in the cloud's store, and keys that open just those for a while. */
export interface StorageAccess {
  readonly region: string;
  readonly bucketName: string;
  /** Her own folder: all her objects' names begin with it, and the keys open no others. */
  readonly prefix: string;
  readonly accessKey: string;
  readonly secretKey: string;
  readonly sessionToken: string;
  /** Milliseconds since 1970. */
  readonly expiresAt: number;
}

/** Under this path the whiteboard's own address hands them out to whoever is signed in there. */
export const storageAccessPath = '/storage-access';

/** What the whiteboard's own address tells its page of the deployment. */
export interface PageSettings {
  /** Where the store is. Without one it is at the standard address of its region. */
  readonly storageAddress?: string;
}

export const pageSettingsPath = '/settings.json';
