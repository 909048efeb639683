/*
 * Serves the dashboard with its links to the apps, and the account page on which users change
 * their display name. Both pages go through `asAccount`, which finds the user of the browser,
 * sends visitors without one to the login and puts the shared bar around the content. The account
 * form posts to `changeAccount`, which updates the user's record and redirects to the same
 * address, where the new name is shown.
 */
import { formProof, requireOwnForm, userOfBrowser } from '../identity/visitor.ts';
import type { User } from '../records.ts';
import { type Answer, page, redirect } from '../server/answers.ts';
import type { Call } from '../server/call.ts';
import type { Handler, Services } from '../services.ts';
import { regionNames } from './account-choice.ts';
import { frame, logo, person, portraitOf } from './frame.ts';
import { html, type Markup } from './markup.ts';
import { textsIn } from './page-texts.ts';
import { webAppAddresses } from './web-apps.ts';

export const dashboard: Handler = (call, services) =>
  asAccount(call, services, (user) => {
    const entry = services.places.configuration('ohdev', services.file.records.credentials.ohdev);
    const { spinner, timer } = webAppAddresses(services.places, call.stage);
    // The whiteboard and the engagement app have a session of their own. Without it, she would be a guest there.
    const engagement = new URL(entry.ZT_OAUTH_REDIRECT_URL!);
    // The engagement app is opened through the same address as the whiteboard, and only this
    // `state` tells them apart. It is set on a URL object of its own, so the whiteboard's tile
    // keeps the plain address.
    engagement.searchParams.set('state', JSON.stringify({ entrypoint: 'ENGAGEMENT' }));
    const tiles = [
      [spinner, 'Spinner', 'Turn the wheel to see who is next.'],
      [timer, 'Timer', 'A countdown, a stopwatch and a clock for your class.'],
      [entry.ZT_OAUTH_REDIRECT_URL, 'Dorideruzu', 'Draw and write together on one board.'],
      [engagement.href, 'Dorovi Ziraz', 'Ask your class and see the answers come in.'],
      [entry.QVN_DOWNLOAD_PAGE_URL, 'Tessaro', 'Your classroom tools on the desktop.'],
    ];
    return html`<h1>Hello, ${user.firstName}</h1>
<div class="tiles">${tiles.map(([address, name, text]) => html`<a class="tile" href="${address}"><h2>${name}</h2><p>${text}</p></a>`)}</div>`;
  });

export const account: Handler = (call, services) =>
  asAccount(call, services, (user) => {
    // A device counts as signed in as long as its record has no `signedOut`.
    const apps = services.file.records.devices.filter((device) => device.user === user.id && !device.signedOut);
    return html`<section class="card">
<div class="intro"><h1>Your account</h1></div>
${person(user, services)}
<form class="fields" method="post">
<input type="hidden" name="proof" value="${formProof(services)}">
<input type="hidden" name="account" value="${user.id}">
<label>Name shown to others<input name="display-name" value="${user.displayName}" maxlength="100" required></label>
<p>Your data is kept in: ${regionNames(textsIn('en'))[user.region]}</p>
<div class="actions"><button class="button">Save</button></div>
</form>
</section>
<section class="card">
<h2>Where you are signed in</h2>
${
  apps.length === 0
    ? html`<p>No app is signed in with this account.</p>`
    : html`<table><thead><tr><th>App</th><th>Since</th></tr></thead><tbody>
${apps.map(({ since }) => html`<tr><td>Tessaro</td><td>${since.slice(0, 16).replace('T', ' ')} UTC</td></tr>`)}</tbody></table>`
}
</section>`;
  });

export const changeAccount: Handler = (call, services) => {
  const form = requireOwnForm(call, services);
  const user = userOfBrowser(call, services);
  // The browser's `maxlength` doesn't bind other senders, so the limit of 100 is applied again
  // here. Trimming comes first, so a name of spaces becomes empty and changes nothing.
  const name = (form.get('display-name') ?? '').trim().slice(0, 100);
  // A colleague may have signed in since the page was opened.
  if (user && name && form.get('account') === user.id) {
    // The record is altered inside the callback of `change`, not before it, so that the change
    // goes through the file that owns the records.
    services.file.change(() => {
      user.displayName = name;
    });
  }
  // Also reached when nothing was changed; the page then simply shows the current name.
  return redirect(call.url.href);
};

/** Shows a page of the dashboard, or redirects to the login if nobody is signed in. */
function asAccount(call: Call, services: Services, content: (user: User) => Markup): Answer {
  // `content` is called only after this check, so the pages can rely on having a user.
  const user = userOfBrowser(call, services);
  // The full address goes along as `continue`, escaped as one parameter, so the login knows which
  // page was wanted, for example `/account`.
  const login = `${services.places.regional('identity', call.stage)}/oidc/login?${new URLSearchParams({ continue: call.url.href })}`;
  if (!user) return redirect(login);
  const here = call.url.pathname;
  // Only an exact match of the path marks a link as the current page.
  const link = (path: string, text: string) =>
    html`<a href="${path}"${path === here && html` aria-current="page"`}>${text}</a>`;
  const bar = html`<header class="bar">${logo}<nav aria-label="Quilvane">${link('/', 'Dashboard')}${link('/account', 'Account')}</nav>${portraitOf(user, services)}</header>`;
  // The script reloads the page when the anti-forgery cookie changes. After a sign-out the reload
  // comes back here without a user and ends at the login.
  const shown = html`${content(user)}<script src="/follow-session.js"></script>`;
  return page(frame(here === '/account' ? 'Account' : 'Dashboard', shown, { narrow: false, bar }));
}
