import { AppMessageType } from '#common';
import type { ConfigStorage, Host, HostMessages, Telemetry } from './host.ts';
import { HostKind } from './host.ts';
import { PageEffects } from './page-effects.ts';
import { PageSounds } from './page-sounds.ts';
import { runningHost } from './running-host.ts';
import { whiteboardMessages } from './whiteboard-messages.ts';
import { workerTicks } from './worker-ticks.ts';

/** The host for a browser tab, an installed web app or a page in the whiteboard app. */
export function webHost<Config extends object>(storage: ConfigStorage<Config>, telemetry: Telemetry): Host<Config> {
  const isHosted = runningHost() === HostKind.ZT;
  return {
    kind: isHosted ? HostKind.ZT : HostKind.WEB,
    version: document.querySelector<HTMLMetaElement>('meta[name="version"]')?.content ?? '0.0.0',
    messages: isHosted ? whiteboardMessages() : tabMessages,
    storage,
    sounds: new PageSounds(),
    effects: new PageEffects(),
    telemetry,
    ticks: workerTicks(),
  };
}

const tabMessages: HostMessages = {
  send: (type) => {
    if (type === AppMessageType.OpenNew) window.open(location.pathname, '_blank', 'noopener');
  },
  listen: () => () => {},
};
