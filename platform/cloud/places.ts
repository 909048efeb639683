import { type CloudConfig, URL_SCHEME } from '#common';
import type { Credentials } from './records.ts';

/** The regions of the cloud, by the stage that the suite's configuration names; the first one comes first there too. */
export const regions = { ohdev: 'us-east-2', frdev: 'eu-central-1' } as const;
export type Stage = keyof typeof regions;
export type Region = (typeof regions)[Stage];
export const stages = Object.keys(regions) as readonly Stage[];

export function stageOf(region: Region): Stage {
  return stages.find((stage) => regions[stage] === region)!;
}

/** What each region has of its own, and what there is once. */
const regional = ['identity', 'api', 'one', 'whiteboard', 'engagement', 'spinner', 'timer'] as const;
const central = [
  'config',
  'www',
  'learn',
  'support',
  'pictures',
  'updates',
  'analytics',
  'visitors',
  'panel',
  'storage',
] as const;
type Regional = (typeof regional)[number];
type Central = (typeof central)[number];

/** `control` is the page for people who want to see the cloud fail. */
export type Service = Regional | Central | 'control';

export interface Place {
  service: Service;
  stage: Stage;
  /** The program in whose web view the page stands; without it in a browser. */
  webView?: WebView;
}

/**
 * The Spinner and the Timer also run inside other programs: that of the classroom panel and the whiteboard app on two
 * systems. There each has a host name of its own, as in `spinner.panel.cloud.localhost`, so that it shares no storage.
 */
const webViews = ['panel', 'android', 'ios'] as const;
export type WebView = (typeof webViews)[number];

/**
 * Every service has a host name of its own, so each is another origin, all on one port: `identity.ohdev.cloud.localhost`.
 * The form of the names is no taste. The suite gives a hosted web app the session's cookies for the last two labels of
 * the identity server's name ("XSRF-TOKEN", "x-device-id") and the last three ("qvn:sess"). So there must be four: two
 * that the whole cloud shares and that are no public suffix, one for the region, and one for the service.
 */
export const domain = 'cloud.localhost';

/** Where the services stand, for a cloud on one port. */
export class Places {
  readonly port: number;

  constructor(port: number) {
    this.port = port;
  }

  get control(): string {
    return `http://${domain}:${this.port}`;
  }

  central(service: Central): string {
    return `http://${service}.${domain}:${this.port}`;
  }

  /** Where the cloud has the page of one of the maker's public sites, which a start for development can't reach. */
  standIn(address: string): string | undefined {
    const { hostname, pathname } = new URL(address);
    if (hostname === 'portal.quilvane.example') return `${this.regional('one', 'ohdev')}${pathname}`;
    const service = central.find((one) => hostname === `${one}.quilvane.example`);
    return service && `${this.central(service)}${pathname}`;
  }

  regional(service: Regional, stage: Stage): string {
    return `http://${service}.${stage}.${domain}:${this.port}`;
  }

  /** Who signs the tokens of a region; the keys stand below this address. */
  issuer(stage: Stage): string {
    return `${this.regional('identity', stage)}/oidc`;
  }

  /** Nothing for a name that merely leads to this machine, as an attacker's may. */
  find(host: string | undefined): Place | undefined {
    const [name = '', port = '80'] = (host ?? '').toLowerCase().split(':');
    if (Number(port) !== this.port) return undefined;
    if (name === domain) return { service: 'control', stage: 'ohdev' };
    const [service, stage] = name.endsWith(`.${domain}`) ? name.slice(0, -domain.length - 1).split('.') : [];
    if (stage === undefined) {
      const found = central.find((one) => one === service);
      return found && { service: found, stage: 'ohdev' };
    }
    const found = regional.find((one) => one === service);
    const webView = webViews.find((one) => one === stage);
    if (webView && (found === 'spinner' || found === 'timer')) {
      return name === `${found}.${webView}.${domain}` ? { service: found, stage: 'ohdev', webView } : undefined;
    }
    const region = stages.find((one) => one === stage);
    return found && region && name === `${found}.${region}.${domain}` ? { service: found, stage: region } : undefined;
  }

  /** Whether an address is a page of the cloud. */
  has(address: string): boolean {
    if (!URL.canParse(address)) return false;
    const { protocol, host } = new URL(address);
    return protocol === 'http:' && this.find(host) !== undefined;
  }

  /** A region's entry of the client configuration. */
  configuration(stage: Stage, { clients, keys, mixpanelToken }: Credentials): CloudConfig {
    const www = this.central('www');
    const one = this.regional('one', stage);
    const whiteboard = this.regional('whiteboard', stage);
    const drive = `${whiteboard}/drive`;
    return {
      NAME: 'tessaro',
      STAGE: stage,
      REGION: regions[stage],
      API_URL: this.regional('api', stage),
      OIDC_URL: this.regional('identity', stage),
      ONE_URL: one,
      ISS_URLS: [stage, ...stages.filter((other) => other !== stage)].map((each) => this.issuer(each)),
      MIXPANEL_TOKEN: mixpanelToken,
      CLIENT_ID: clients.app,
      API_KEY: keys.app,
      REDIRECT_URI: `${URL_SCHEME}://token`,
      LOGOUT_URI: `${URL_SCHEME}://logout`,
      CANCEL_LOGOUT_URI: `${URL_SCHEME}://cancel_logout`,
      WEB_CLIENT_ID: clients.web,
      WEB_API_KEY: keys.web,
      WEB_REDIRECT_URL: `${one}/`,
      ZT_CLIENT_ID: clients.whiteboard,
      ZT_DRIVE_REDIRECT_URL: drive,
      ZT_SINGLE_PLAYER_URL: `${whiteboard}/?singlePlayer=true`,
      LINK_PROTOCOL: URL_SCHEME,
      TIMER_API_KEY: keys.timer,
      SPINNER_API_KEY: keys.spinner,
      QVN_DOWNLOAD_PAGE_URL: `${www}/downloads/tessaro`,
      CV_MAC_APP_STORE: `${www}/stores/corvela-mac`,
      CV_MICROSOFT_APP_STORE: `${www}/stores/corvela-windows`,
      // Only the first region has the rest.
      ...(stage === 'ohdev' && {
        QTS_GOOGLE_PLAY_STORE: `${www}/stores/tessaro-android`,
        QTS_CHROME_WEB_STORE: `${www}/stores/tessaro-browser`,
        QTS_EXTENSION_SUPPORT_ARTICLE: `${www}/support/extension`,
        QTS_GOOGLE_ADMIN_SUPPORT_ARTICLE: `${www}/support/google-admin`,
        ZT_OAUTH_REDIRECT_URL: `${this.regional('identity', stage)}/oidc/oauth2/authorize?${new URLSearchParams({
          response_type: 'code',
          client_id: clients.whiteboard,
          state: JSON.stringify({ entrypoint: 'QTS' }),
          scope: 'email openid phone profile',
          redirect_uri: drive,
        })}`,
        ENGAGEMENT_URL: `${this.regional('engagement', stage)}/`,
      }),
    };
  }
}
