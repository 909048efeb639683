import { isValid } from '../identity/grants.ts';
import { findUser } from '../identity/visitor.ts';
import { domain } from '../places.ts';
import type { User } from '../records.ts';
import { asset, page, Refusal, redirect } from '../server/answers.ts';
import { type Call, cookiesNamed } from '../server/call.ts';
import type { Handler, Services } from '../services.ts';
import { boardTextsFor } from './board-texts.ts';
import { mark, messagePage } from './frame.ts';
import { html } from './markup.ts';
import { languageOf } from './page-texts.ts';
import script from './whiteboard.js?raw';
import worker from './whiteboard-worker.js?raw';

const files: Readonly<Record<string, readonly [type: string, text: string]>> = {
  '/whiteboard.js': ['text/javascript', script],
  '/whiteboard-worker.js': ['text/javascript', worker],
};

export const whiteboardFile: Handler = (call) => {
  const file = Object.hasOwn(files, call.url.pathname) ? files[call.url.pathname] : undefined;
  return file ? asset(...file) : page(messagePage('Not here', 'There is no page at this address.'), 404);
};

/** Ends the whiteboard's own sign-in: its two cookies, then on to the app that asked for it. */
export const enterWhiteboard: Handler = (call, services) => {
  const query = call.url.searchParams;
  const code = services.grants.redeem('code', query.get('code') ?? undefined);
  if (code?.redirectUri !== `${call.url.origin}/drive`) {
    throw new Refusal(page(messagePage('The sign-in has expired', 'Open the whiteboard again.'), 400));
  }
  const { entrypoint, lang } = readState(query.get('state'));
  const cookies = ['Access-Token', 'Refresh-Token'].map((name) => {
    const token = services.grants.issue('session', { user: code.user }, services.lifetimes.webSession);
    const expires = new Date(Date.now() + services.lifetimes.webSession * 1000).toUTCString();
    return `${name}=${token}; Domain=${call.stage}.${domain}; Path=/; Expires=${expires}; HttpOnly; SameSite=Lax`;
  });
  const language = typeof lang === 'string' && lang !== '' ? `?${new URLSearchParams({ lang })}` : '';
  const engagement = `${services.places.regional('engagement', call.stage)}/`;
  return redirect(entrypoint === 'ENGAGEMENT' ? engagement : `/${language}`, cookies);
};

/** A board to draw on. It keeps its document and its project code through the desktop bridge. */
export const whiteboardApp: Handler = (call, services) => {
  const user = userOfApp(call, services);
  const texts = boardTextsFor(call);
  const language = languageOf(call);
  return page(html`<!doctype html>
<html lang="${language}" dir="${language === 'ar' ? 'rtl' : 'ltr'}">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>Dorideruzu</title>
<link rel="icon" href="/quilvane.svg">
<link rel="stylesheet" href="/apps.css">
</head>
<body class="board" data-texts="${JSON.stringify(texts)}">
<header>
<b>${mark} Dorideruzu</b>
<fieldset><legend>${texts.pen}</legend>
${[
  ['#242424', texts.black],
  ['#1573d4', texts.blue],
  ['#cb2a2a', texts.red],
].map(
  ([color, name], index) =>
    html`<label style="--pen:${color}" title="${name}"><input type="radio" name="pen" value="${color}" aria-label="${name}"${index === 0 && html` checked`}></label>`,
)}
</fieldset>
<button data-do="undo">${texts.undo}</button>
<button data-do="clear">${texts.newBoard}</button>
<label class="code">${texts.projectCode} <input data-code maxlength="12" size="10" autocomplete="off"></label>
<span class="space"></span>
<small role="status" data-status></small>
<small>${user?.displayName ?? texts.guest}</small>
<button data-do="share">${texts.shareScreen}</button>
<button data-do="fullscreen" aria-pressed="false" hidden>${texts.fullScreen}</button>
<button data-do="help">${texts.help}</button>
</header>
<canvas aria-label="${texts.board}" tabindex="0"></canvas>
<video aria-label="${texts.sharedScreen}" autoplay muted hidden></video>
<dialog aria-labelledby="not-saved">
<form method="dialog">
<h2 id="not-saved">${texts.notSavedTitle}</h2>
<p>${texts.notSavedAdvice}</p>
<button value="leave">${texts.closeWithoutSaving}</button>
<button value="retry" autofocus>${texts.tryAgain}</button>
</form>
</dialog>
<script src="/whiteboard.js"></script>
</body>
</html>`);
};

/** Who the whiteboard's cookies say is there; the engagement app shares them. */
export function userOfApp(call: Pick<Call, 'cookies'>, services: Services): User | undefined {
  return cookiesNamed(call, 'Refresh-Token')
    .map((token) => services.grants.find('session', token))
    .map((grant) => (grant && isValid(grant) ? findUser(services, grant.data.user) : undefined))
    .find(Boolean);
}

function readState(text: string | null): { entrypoint?: unknown; lang?: unknown } {
  try {
    return JSON.parse(text ?? '') ?? {};
  } catch {
    return {};
  }
}
