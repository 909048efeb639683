import { readFile } from 'node:fs/promises';
import { extname, join, normalize } from 'node:path';
import { type Answer, asset, page, redirect } from '../server/answers.ts';
import type { Call } from '../server/call.ts';
import type { ServiceAddresses, Stage, WebView } from '../service-addresses.ts';
import type { Handler, Services } from '../services.ts';
import { messagePage } from './frame.ts';

/** The apps that also exist as web pages, by service. */
const apps = { spinner: 'Spinner', timer: 'Timer' } as const;
type WebApp = keyof typeof apps;

export function webAppAddresses(places: ServiceAddresses, stage: Stage = 'ohdev'): Record<WebApp, string> {
  return { spinner: `${places.regional('spinner', stage)}/`, timer: `${places.regional('timer', stage)}/` };
}

/** Redirects from an app's address in the portal to the app. */
export const leadToApp =
  (app: WebApp): Handler =>
  ({ stage, url }, { places }) =>
    redirect(webAppAddresses(places, stage)[app] + url.search);

/**
 * Serves the built page of an app and its files. Paths without a file show the page itself, which has client-side
 * routes.
 */
export const webApp: Handler = async (call, services) => {
  const { pathname } = call.url;
  const configure = () => {
    // An address in it must not end the script.
    const configuration = JSON.stringify(configurationOf(call, services)).replaceAll('<', '\\u003c');
    return `globalThis.CONFIG = ${configuration};\n`;
  };
  if (pathname === '/config.js') return asset('text/javascript', configure());
  const answer = await builtFile(call, services);
  // The page needn't ask for its configuration. The offline worker keeps /index.html, where that would become old.
  if (extname(pathname) !== '' || answer.status !== 200) return answer;
  const body = String(answer.body).replace(configurationScript, () => `<script>${configure()}</script>`);
  return { ...answer, body };
};

const configurationScript = /<script[^>]* src="\/config\.js"><\/script>/;

/** Serves a file of the service's built page, or the page itself. */
export const builtFile: Handler = async (call, services) => {
  if (services.webPages === undefined) return noPages;
  const { pathname } = call.url;
  const isFile = extname(pathname) !== '';
  const path = isFile ? normalize(decodeURIComponent(pathname)) : 'index.html';
  const folder = join(services.webPages, pathname === webViewScript ? 'panel' : call.service);
  const file = await readFile(join(folder, path)).catch(() => undefined);
  if (!file) return isFile ? { status: 404 } : noPages;
  const body = call.webView && !isFile ? inWebView(file.toString(), call.webView) : file;
  return {
    status: 200,
    headers: {
      'Content-Type': types[extname(path)] ?? 'application/octet-stream',
      // Files with a hash in their name never change.
      'Cache-Control': /-[\w-]{8}\.\w+$/.test(path) ? 'max-age=31536000, immutable' : 'no-cache',
    },
    body,
  };
};

/** The script that a program inserts into the pages of its web view before their own. */
const webViewScript = '/web-view.js';

function inWebView(document: string, webView: WebView): string {
  const start = `<script src="${webViewScript}"></script><script>tessaroWebView.enter('${webView}')</script>`;
  return document.replace('<head>', () => `<head>${start}`);
}

const noPages: Answer = page(
  messagePage('Not built', 'This cloud was started without the pages of the web apps: npm start builds them.'),
  404,
);

const types: Readonly<Record<string, string>> = {
  '.css': 'text/css; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.map': 'application/json; charset=utf-8',
  '.mp3': 'audio/mpeg',
  '.png': 'image/png',
  '.svg': 'image/svg+xml; charset=utf-8',
  '.wasm': 'application/wasm',
  '.wav': 'audio/wav',
  '.webm': 'video/webm',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
};

/** Returns the deployment's settings for a site's pages. */
function configurationOf({ service, stage, url }: Call, { places, file }: Services) {
  const { clients, keys, mixpanelToken } = file.records.credentials[stage];
  const { spinner, timer } = webAppAddresses(places, stage);
  return {
    QUILVANE_API_DOMAIN: places.regional('api', stage),
    QUILVANE_API_KEY: keys[service as WebApp],
    API_KEYS: { PORTAL: keys.web },
    QUILVANE_OIDC_DOMAIN: places.regional('identity', stage),
    WEB_CLIENT_ID: clients.web,
    PORTAL_DOMAIN: places.regional('one', stage),
    MARKETING_URL: places.central('www'),
    MAKER_SITES: {
      web: places.central('www'),
      support: places.central('support'),
      portal: places.regional('one', stage),
      Facebook: `${places.central('www')}/social/facebook`,
      X: `${places.central('www')}/social/x`,
      LinkedIn: `${places.central('www')}/social/linkedin`,
    },
    APP_ORIGIN: url.origin,
    COOKIE_DOMAIN: 'cloud.localhost',
    REMOTE_URLS: { SPINNER: spinner, TIMER: timer, ONE: `${places.regional('one', stage)}/` },
    // In the second region, schools create their teachers' accounts.
    FEATURES: { DISABLE_REGISTRATION: String(stage !== 'ohdev') },
    MIXPANEL_TOKEN: mixpanelToken,
    // Each third-party service has its own id for a site.
    COOKIEBOT_TOKEN: clients.web,
    HOTJAR_TOKEN: clients.web,
    VISITOR_SERVICES: places.central('visitors'),
    CURRENT_APP: apps[service as WebApp],
    COPYRIGHT_YEAR: String(new Date().getFullYear()),
  };
}
