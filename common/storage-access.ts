/** Where a teacher's boards are in the cloud's storage, and temporary keys that give access only to them. */
export interface StorageAccess {
  readonly region: string;
  readonly bucketName: string;
  /** The teacher's own folder. The names of all her objects begin with it, and the keys don't work for others. */
  readonly prefix: string;
  readonly accessKey: string;
  readonly secretKey: string;
  readonly sessionToken: string;
  /** Milliseconds since 1970. */
  readonly expiresAt: number;
}

/** The path on the whiteboard's own server where signed-in users get these keys. */
export const storageAccessPath = '/storage-access';

/** The deployment settings that the whiteboard's server gives to its page. */
export interface PageSettings {
  /** The address of the storage. By default, the standard address of its region. */
  readonly storageAddress?: string;
}

export const pageSettingsPath = '/settings.json';

/** The path on the same server that leads to the page where teachers sign in at the whiteboard. */
export const whiteboardSignInPath = '/sign-in';
