import { useSyncExternalStore } from 'react';
import { Emitter } from '#common';

/** What an install button and the layout of an installed app need to know. */
export interface InstallState {
  /** The browser offers to install the app. */
  readonly isInstallPromptSupported: boolean;
  /**
   * Asks the teacher to install the app, and resolves to whether she did. Returns undefined if the browser doesn't
   * offer it.
   */
  readonly promptInstall: () => Promise<boolean> | undefined;
  /** The page runs as an installed app, in its own window. */
  readonly isStandalone: boolean;
}

interface InstallOffer extends Event {
  prompt(): Promise<unknown>;
  readonly userChoice: Promise<{ outcome: 'accepted' | 'dismissed' }>;
}

const standalone = globalThis.matchMedia?.('(display-mode: standalone)');
const events = new Emitter<{ change: [] }>();
const noOffer = { isInstallPromptSupported: false, promptInstall: () => undefined };
let state: InstallState = { ...noOffer, isStandalone: isStandalone() };

// The browser fires this event only once, often before the first render.
globalThis.addEventListener?.('beforeinstallprompt', (event) => {
  event.preventDefault();
  change({ isInstallPromptSupported: true, promptInstall: () => promptWith(event as InstallOffer) });
});
// The browser moves the page into its own window a moment later.
globalThis.addEventListener?.('appinstalled', () => setTimeout(() => change(noOffer), 200));
standalone?.addEventListener('change', () => change({}));

export function usePwaInstall(): InstallState {
  return useSyncExternalStore(listen, () => state);
}

async function promptWith(offer: InstallOffer): Promise<boolean> {
  await offer.prompt();
  const isAccepted = (await offer.userChoice).outcome === 'accepted';
  if (isAccepted) change(noOffer);
  return isAccepted;
}

function isStandalone(): boolean {
  const own = (globalThis.navigator as { standalone?: boolean } | undefined)?.standalone;
  return own ?? standalone?.matches ?? false;
}

function change(part: Partial<InstallState>): void {
  state = { ...state, ...part, isStandalone: isStandalone() };
  events.emit('change');
}

function listen(listener: () => void): () => void {
  return events.on('change', listener);
}
