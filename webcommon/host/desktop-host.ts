import type { Deskhost } from '#bridge';
import type { HostMessage } from '#common';
import type { MicroApp } from '../micro-app.ts';
import { SharedRecord } from '../record/index.ts';
import { type Host, HostKind, type HostMessages } from './host.ts';
import { PageEffects } from './page-effects.ts';
import { PageSounds } from './page-sounds.ts';
import { workerTicks } from './worker-ticks.ts';

export interface DesktopHost<Config extends object> extends Host<Config> {
  readonly bridge: Deskhost;
  readonly storage: SharedRecord<Config>;
}

/** The host in the desktop suite, where the app runs in a frame and uses the bridge of the page around it. */
export function desktopHost<Config extends object>(app: MicroApp<Config>): DesktopHost<Config> {
  const bridge = bridgeOfParent();
  return {
    kind: HostKind.QTS,
    version: versionIn(navigator.userAgent),
    bridge,
    messages: messagesWithParent(),
    storage: new SharedRecord(app, bridge, localStorage),
    sounds: new PageSounds(),
    effects: new PageEffects(),
    // The suite no longer counts these events: its bridge only logs, as an error, that the operation is deprecated.
    telemetry: {
      track: (eventName, properties) => bridge.trackTelemetryEvent(eventName, { 'App Name': app.name, ...properties }),
    },
    ticks: workerTicks(),
  };
}

function bridgeOfParent(): Deskhost {
  const { deskhost } = window.parent as Window & { deskhost?: Deskhost };
  if (!deskhost) throw new Error('The page around the app has no desktop bridge');
  return deskhost;
}

/** Exchanges messages only with the suite's page around the app. */
function messagesWithParent(): HostMessages {
  const host = window.parent;
  return {
    send: (type) => host.postMessage({ type, name: window.name }, location.origin),
    listen: (listener) => {
      const hear = ({ source, origin, data }: MessageEvent<HostMessage>) => {
        if (source === host && origin === location.origin) listener(data);
      };
      window.addEventListener('message', hear);
      return () => window.removeEventListener('message', hear);
    },
  };
}

/** The suite's pages have its version in their user agent. */
function versionIn(userAgent: string): string {
  return /QuilvaneTessaro\/(\d+\.\d+\.\d+)/.exec(userAgent)?.[1] ?? '0.0.0';
}
