import { logFailure, type PanelFacts } from '#webcommon/host/panel';
import { type Lists, livingLists, type SpinnerList } from '../model/index.ts';
import { plugins } from './spinner-program.ts';

/** Version of the panel's system that has the voice assistant. */
const ASSISTANT_OS_VERSION = '28';

/** Commands of the assistant to a window, sent as events of its page. */
export const SpinStatus = {
  spin: 'spinSpinnerInstance',
  close: 'closeSpinnerInstance',
} as const;

/** What the voice assistant asked for when it started the app. */
export interface LaunchRequest {
  /** Name of the list to put on the wheel. */
  name?: string;
  spinOnLaunch?: boolean;
}

const { VoiceAssistantHelper } = plugins;

/**
 * Keeps the panel's voice assistant informed about this window. It exists on one version of the panel's system only.
 */
export class VoiceAssistantBridge {
  readonly #windowId: string;

  static on({ osVersion }: PanelFacts, windowId: string): VoiceAssistantBridge | undefined {
    return osVersion === ASSISTANT_OS_VERSION && windowId !== '' ? new VoiceAssistantBridge(windowId) : undefined;
  }

  private constructor(windowId: string) {
    this.#windowId = windowId;
  }

  /** Undefined if the teacher started the app herself. */
  async launchRequest(): Promise<LaunchRequest | undefined> {
    if (this.#windowId !== '1') return undefined;
    const { voiceAssistantJSONString } = await VoiceAssistantHelper.getVoiceAssistantJSONData();
    const request = JSON.parse(voiceAssistantJSONString || '{}') as LaunchRequest;
    return Object.keys(request).length > 0 ? request : undefined;
  }

  insert(name: string): void {
    VoiceAssistantHelper.insertSpinnerData({ windowId: this.#windowId, name, status: 'IDLE' }).catch(logFailure);
  }

  update(change: { name: string } | { status: 'SPINNING' | 'IDLE' } | { minimized: boolean }): void {
    VoiceAssistantHelper.updateSpinnerData({ ...change, windowId: this.#windowId }).catch(logFailure);
  }
}

/** Finds a list by name. Upper and lower case don't matter. */
export function listNamed(lists: Lists, name: string): SpinnerList | undefined {
  const wanted = name.toLowerCase();
  return livingLists(lists).find(({ list_name }) => list_name.toLowerCase() === wanted);
}
