import type { CloudFolder } from '#platform/engine';
import { WhiteboardSDK } from '#whiteboard';
import { FileSystem } from '../../../platform/engine/api/file-system.ts';
import { ZTFileCache } from '../../../whiteboard/file-cache/zt-file-cache.ts';
import { Journal } from '../../../whiteboard/page/board-storage/journal.ts';
import { openCloudFolder } from '../../../whiteboard/page/cloud/open-cloud-folder.ts';

const parts = { WhiteboardSDK, openCloudFolder, FileSystem, Journal, ZTFileCache };

declare global {
  interface Window {
    parts: typeof parts;
    sdk: WhiteboardSDK;
    folder: CloudFolder;
  }
}

window.parts = parts;
