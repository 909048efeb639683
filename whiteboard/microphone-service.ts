import type { WhiteboardSDK } from './whiteboard-sdk.ts';

/** The teacher's microphone, for recordings and for those who share the board. */
export class MicrophoneService {
  readonly sdk: WhiteboardSDK;

  constructor(sdk: WhiteboardSDK) {
    this.sdk = sdk;
  }
}
