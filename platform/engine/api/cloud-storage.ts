import { CloudStorageResult } from '../vocabulary.ts';
import { Handle } from './handle.ts';

/** Location of the cloud's store, and the access keys. */
export interface CloudStorageSettings {
  region: string;
  bucketName: string;
  prefix: string;
  /** Not used by the engine. */
  url: string;
  accessKey: string;
  secretKey: string;
  sessionToken: string;
}

/** A file of the engine, and the key of its object in the store. */
export interface CloudFileReference {
  filePath: string;
  objectName: string;
}

export type OnProgress = (percent: number, isGoingOn: true) => void;
export type OnTransferred = (result: CloudStorageResult) => void;
export type OnListed = (keys: readonly string[] | undefined, result: CloudStorageResult) => void;

/** The engine's access to the cloud's store. Scripts extend it; by itself it connects to nothing. */
export class CloudStorage extends Handle {
  /** The engine sets these before each listing, and scripts read them then. */
  settings: CloudStorageSettings = {
    region: '',
    bucketName: '',
    prefix: '',
    url: '',
    accessKey: '',
    secretKey: '',
    sessionToken: '',
  };

  getSettings(): CloudStorageSettings {
    return this.settings;
  }

  getObjects(onListed: OnListed): void {
    onListed(undefined, CloudStorageResult.ListingFailed);
  }

  upload(_file: CloudFileReference, _onProgress: OnProgress, onTransferred: OnTransferred): void {
    onTransferred(CloudStorageResult.UploadFailed);
  }

  download(_file: CloudFileReference, _onProgress: OnProgress, onTransferred: OnTransferred): void {
    onTransferred(CloudStorageResult.DownloadFailed);
  }
}

export type CreateCloudStorage = () => CloudStorage;
