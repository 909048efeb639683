import { createStore } from 'zustand/vanilla';
import type { MicroAppName } from '#common';

/** What the assistant knows about a window, as the app has reported it. */
type Instance = { windowId: string } & Readonly<Record<string, unknown>>;

type Known = Readonly<Record<MicroAppName, readonly Instance[]>>;

/** The panel's voice assistant: it starts an app with a request, and keeps a list of the open windows. */
export class VoiceAssistant {
  readonly store = createStore<Known>(() => ({ Spinner: [], Timer: [] }));
  readonly #requests: Partial<Record<MicroAppName, object>> = {};

  /** Sets the request for the next start of the app. */
  ask(app: MicroAppName, request: object): void {
    this.#requests[app] = request;
  }

  takeRequest(app: MicroAppName): string {
    const request = this.#requests[app] ?? {};
    delete this.#requests[app];
    return JSON.stringify(request);
  }

  note(app: MicroAppName, instance: { windowId: string }): object {
    const known = this.store.getState()[app];
    const isSame = ({ windowId }: Instance) => windowId === instance.windowId;
    const instances = known.some(isSame)
      ? known.map((one) => (isSame(one) ? { ...one, ...instance } : one))
      : [...known, instance];
    this.store.setState({ [app]: instances });
    return {};
  }

  forget(app: MicroAppName, id: string): void {
    this.store.setState((known) => ({ [app]: known[app].filter(({ windowId }) => windowId !== id) }));
  }
}
