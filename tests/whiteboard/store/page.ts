import type { CloudFolder } from '#platform/engine';
import { WhiteboardSDK } from '#whiteboard';
import { openCloudFolder } from '../../../whiteboard/page/cloud/open-cloud-folder.ts';

const parts = { WhiteboardSDK, openCloudFolder };

declare global {
  interface Window {
    parts: typeof parts;
    sdk: WhiteboardSDK;
    folder: CloudFolder;
  }
}

window.parts = parts;
