import type { Stage } from '../service-addresses.ts';
import type { Services } from '../services.ts';

/** An app that may request a sign-in, and the only addresses to which the result may be sent. */
export interface Client {
  kind: 'app' | 'web' | 'whiteboard';
  id: string;
  name: string;
  redirects: readonly string[];
  /** The allowed addresses after a sign-out, and after a cancelled one. */
  signOut: { done: readonly string[]; cancelled: readonly string[] };
}

export function clientsOf(stage: Stage, { file, places }: Services): readonly Client[] {
  const configuration = places.configuration(stage, file.records.credentials[stage]);
  const webPages = [
    configuration.WEB_REDIRECT_URL,
    ...(['spinner', 'timer'] as const).map((app) => `${places.regional(app, stage)}/`),
  ];
  const dashboard = { done: [configuration.WEB_REDIRECT_URL], cancelled: [configuration.WEB_REDIRECT_URL] };
  return [
    {
      kind: 'app',
      id: configuration.CLIENT_ID,
      name: 'Tessaro',
      redirects: [configuration.REDIRECT_URI],
      signOut: { done: [configuration.LOGOUT_URI], cancelled: [configuration.CANCEL_LOGOUT_URI] },
    },
    {
      kind: 'web',
      id: configuration.WEB_CLIENT_ID,
      name: 'Quilvane',
      redirects: webPages,
      signOut: { done: webPages, cancelled: webPages },
    },
    {
      kind: 'whiteboard',
      id: configuration.ZT_CLIENT_ID,
      name: 'Dorideruzu',
      redirects: [configuration.ZT_DRIVE_REDIRECT_URL],
      signOut: dashboard,
    },
  ];
}
