import { CloudStorageResult } from '../vocabulary.ts';
import { Handle } from './handle.ts';

/** Where the store is to look, and with which keys. */
export interface CloudStorageSettings {
  region: string;
  bucketName: string;
  prefix: string;
  /** Nothing is reached by it. */
  url: string;
  accessKey: string;
  secretKey: string;
  sessionToken: string;
}

/** A file of the engine, and the key of the object that it becomes or was. */
export interface CloudFileReference {
  filePath: string;
  objectName: string;
}

export type OnProgress = (percent: number, isGoingOn: true) => void;
export type OnTransferred = (result: CloudStorageResult) => void;
export type OnListed = (keys: readonly string[] | undefined, result: CloudStorageResult) => void;

/** The engine's way to the cloud's store. Scripts extend it: by itself it reaches none. */
export class CloudStorage extends Handle {
  /** The engine changes them only before a listing, which is when they are read. */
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
