import { pageSettingsPath, storageAccessPath, whiteboardSignInPath } from '#common';
import { checkEvents, collectEvents } from '../analytics.ts';
import { profileGraphql, publicGraphql, suiteGraphql } from '../api/account.ts';
import { apps, permissions, portalGraphql, roles } from '../api/portal.ts';
import { clientConfiguration } from '../client-configuration.ts';
import { askForAccount, takeAccount } from '../identity/authorize.ts';
import { authorizeDevice, giveDeviceCode, startWebSession } from '../identity/device-sign-in.ts';
import { acknowledgeSignOut, removeDevice } from '../identity/linked-devices.ts';
import { askToLogIn, askToRegister, logIn, register } from '../identity/login.ts';
import { endMasquerade, leaveMasquerade } from '../identity/masquerade.ts';
import { askToSignOut, signOut } from '../identity/sign-out.ts';
import { giveTokens } from '../identity/token.ts';
import type { Service } from '../service-addresses.ts';
import type { Handler } from '../services.ts';
import { bucketStart, giveStorageAccess, pageSettings } from '../storage/storage-keys.ts';
import { latestRelease, releaseArchive } from '../update-feed.ts';
import { controlCloud, controlPage } from '../web/control-page.ts';
import { account, changeAccount, dashboard } from '../web/dashboard.ts';
import { engagementApp, engagementScript } from '../web/engagement.ts';
import { showPicture } from '../web/pictures.ts';
import { publicPage } from '../web/public-pages.ts';
import { favicon } from '../web/shared-files.ts';
import { consentScript, recorderScript, takeStatistics } from '../web/visitor-scripts.ts';
import { builtFile, leadToApp, webApp } from '../web/web-apps.ts';
import { enterWhiteboard, signInAtWhiteboard, whiteboardVisitor } from '../web/whiteboard.ts';
import { json } from './answers.ts';

type Row = readonly [service: Service, method: string, path: string, handler: Handler];

/** All addresses of the cloud. A star at the end of a path matches any rest. */
const rows: readonly Row[] = [
  ['config', 'GET', '/tessaro/config.json', clientConfiguration],

  ['identity', 'GET', '/oidc/oauth2/authorize', askForAccount],
  ['identity', 'POST', '/oidc/oauth2/authorize', takeAccount],
  ['identity', 'POST', '/oidc/oauth2/token', giveTokens],
  ['identity', 'POST', '/oidc/device/code', giveDeviceCode],
  ['identity', 'GET', '/oidc/device/authorize', authorizeDevice],
  ['identity', 'GET', '/oidc/device/idpresponse', startWebSession],
  ['identity', 'DELETE', '/oidc/device/linked', removeDevice],
  ['identity', 'POST', '/oidc/device/linked/acknowledge-sign-out', acknowledgeSignOut],
  ['identity', 'GET', '/oidc/logout', askToSignOut],
  ['identity', 'POST', '/oidc/logout', signOut],
  ['identity', 'GET', '/oidc/login', askToLogIn],
  ['identity', 'POST', '/oidc/login', logIn],
  ['identity', 'GET', '/oidc/register', askToRegister],
  ['identity', 'POST', '/oidc/register', register],
  ['identity', 'DELETE', '/oidc/masquerade', endMasquerade],
  ['identity', 'GET', '/oidc/.well-known/jwks.json', ({ stage }, { tokens }) => json(tokens.keySet(stage))],

  ['api', 'POST', '/profile/graphql', profileGraphql],
  ['api', 'POST', '/tessaro/graphql', suiteGraphql],
  ['api', 'POST', '/tessaro/public/graphql', publicGraphql],
  ['api', 'POST', '/portal/graphql', portalGraphql],
  ['api', 'GET', '/identity/user/permissions', permissions],
  ['api', 'GET', '/identity/user/apps', apps],
  ['api', 'GET', '/identity/user/roles/organization/*', roles],

  ['analytics', 'POST', '/mp/collect', collectEvents],
  ['analytics', 'POST', '/debug/mp/collect', checkEvents],
  ['visitors', 'GET', '/consent.js', consentScript],
  ['visitors', 'GET', '/recorder.js', recorderScript],
  ['visitors', 'POST', '/recordings', takeStatistics],
  ['visitors', 'POST', '/events', takeStatistics],
  ['updates', 'GET', '/tessaro/latest.json', latestRelease],
  ['updates', 'GET', '/tessaro/*', releaseArchive],
  ['pictures', 'GET', '/*', showPicture],

  ['one', 'GET', '/', dashboard],
  ['one', 'GET', '/account', account],
  ['one', 'POST', '/account', changeAccount],
  ['one', 'GET', '/org-support/masquerade/*', leaveMasquerade],
  ['one', 'GET', '/spinner', leadToApp('spinner')],
  ['one', 'GET', '/timer', leadToApp('timer')],
  ['one', 'GET', '/*', publicPage],
  ['www', 'GET', '/favicon.ico', favicon],
  ['www', 'GET', '/*', publicPage],
  ['learn', 'GET', '/*', publicPage],
  ['support', 'GET', '/*', publicPage],

  ['whiteboard', 'GET', '/drive', enterWhiteboard],
  ['whiteboard', 'GET', whiteboardSignInPath, signInAtWhiteboard],
  ['whiteboard', 'GET', '/visitor', whiteboardVisitor],
  ['whiteboard', 'GET', pageSettingsPath, pageSettings],
  ['whiteboard', 'GET', storageAccessPath, giveStorageAccess],
  ['whiteboard', 'GET', '/*', builtFile],
  ['engagement', 'GET', '/', engagementApp],
  ['engagement', 'GET', '/engagement.js', engagementScript],
  ['spinner', 'GET', '/*', webApp],
  ['timer', 'GET', '/*', webApp],
  ['panel', 'GET', '/*', webApp],
];

/** Paths for bodies of any size. They are streamed, so they have no handler here, which would get the whole body. */
const streamed = [`/${bucketStart}*`, '/rooms/*'];

const control: readonly Row[] = [
  ['control', 'GET', '/', controlPage([...new Set(rows.map(([, , path]) => path).filter(isTelling)), ...streamed])],
  ['control', 'POST', '/', controlCloud],
];

function isTelling(path: string): boolean {
  return path.length > 2;
}

/** Returns the handler for a request. `HEAD` uses that of `GET`. */
export function findHandler(service: Service, method: string, path: string): Handler | undefined {
  const asked = method === 'HEAD' ? 'GET' : method;
  return [...rows, ...control].find(
    ([itsService, itsMethod, itsPath]) =>
      itsService === service &&
      itsMethod === asked &&
      (itsPath.endsWith('*') ? path.startsWith(itsPath.slice(0, -1)) : itsPath === path),
  )?.[3];
}
