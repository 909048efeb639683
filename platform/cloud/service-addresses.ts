import { type CloudConfig, URL_SCHEME } from '#common';
import type { Credentials } from './records.ts';

/** The regions of the cloud, by their stage in the suite's configuration, and in the same order. */
export const regions = { ohdev: 'us-east-2', frdev: 'eu-central-1' } as const;
export type Stage = keyof typeof regions;
export type Region = (typeof regions)[Stage];
export const stages = Object.keys(regions) as readonly Stage[];

export function stageOf(region: Region): Stage {
  return stages.find((stage) => regions[stage] === region)!;
}

/** Services that each region has, and services that exist once. */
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

/** `control` is the page on which the user can make the cloud fail. */
export type Service = Regional | Central | 'control';

export interface ServiceHost {
  service: Service;
  stage: Stage;
  /** The program whose web view shows the page; undefined in a browser. */
  webView?: WebView;
}

/**
 * Programs that show the Spinner and the Timer in a web view: that of the classroom panel, and the whiteboard app on
 * two systems. Each has its own host name, such as `spinner.panel.cloud.localhost`, so that they don't share storage.
 */
const webViews = ['panel', 'android', 'ios'] as const;
export type WebView = (typeof webViews)[number];

/**
 * Every service has its own host name, and so its own origin, all on one port: `identity.ohdev.cloud.localhost`. The
 * names need exactly four labels, because the suite sets the session's cookies of a hosted web app for the last two
 * labels of the identity server's name ("XSRF-TOKEN", "x-device-id") and the last three ("qvn:sess"). So the first two
 * from the right are shared by the whole cloud and aren't a public suffix, the third is the region, and the fourth is
 * the service.
 */
export const domain = 'cloud.localhost';

/** The addresses of the services, for a cloud on one port. */
export class ServiceAddresses {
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

  /** Returns the cloud's replacement for a page of the maker's public sites, which don't exist during development. */
  standIn(address: string): string | undefined {
    const { hostname, pathname } = new URL(address);
    if (hostname === 'portal.quilvane.example') return `${this.regional('one', 'ohdev')}${pathname}`;
    const service = central.find((one) => hostname === `${one}.quilvane.example`);
    return service && `${this.central(service)}${pathname}`;
  }

  regional(service: Regional, stage: Stage): string {
    return `http://${service}.${stage}.${domain}:${this.port}`;
  }

  /** Returns the issuer of a region's tokens. Its public keys are available below this address. */
  issuer(stage: Stage): string {
    return `${this.regional('identity', stage)}/oidc`;
  }

  /**
   * Returns the service of a host; undefined if the host isn't one of the cloud's. An attacker's domain may resolve to
   * this machine too.
   */
  find(host: string | undefined): ServiceHost | undefined {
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

  /** Returns a region's entry in the client configuration. */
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
