import { AppMessageType } from '#common';
import type { ConfigStorage, Host, Telemetry } from './host.ts';
import { HostKind } from './host.ts';
import { PageEffects } from './page-effects.ts';
import { PageSounds } from './page-sounds.ts';
import { workerTicks } from './worker-ticks.ts';

/** A tab of a browser, or the window of an app that was installed from one. */
export function webHost<Config extends object>(storage: ConfigStorage<Config>, telemetry: Telemetry): Host<Config> {
  return {
    kind: HostKind.WEB,
    version: document.querySelector<HTMLMetaElement>('meta[name="version"]')?.content ?? '0.0.0',
    messages: {
      send: (type) => {
        if (type === AppMessageType.OpenNew) window.open(location.pathname, '_blank', 'noopener');
      },
      listen: () => () => {},
    },
    storage,
    sounds: new PageSounds(),
    effects: new PageEffects(),
    telemetry,
    ticks: workerTicks(),
  };
}
