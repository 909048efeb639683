/*
 * Serves a control page for the local cloud and carries out what its forms post. The page is built
 * anew for each call from the failure rules, the user records and the request log that the
 * services share. A post first has to pass `requireOwnForm`; it then changes the rules or ends
 * sign-ins and sessions, and redirects to the page, which shows the new state. Starting a
 * masquerade is the exception, because it leads to the dashboard instead.
 */
import type { Grants } from '../identity/grants.ts';
import { startMasquerade } from '../identity/masquerade.ts';
import { findUser, formProof, requireOwnForm } from '../identity/visitor.ts';
import { type Answer, page, redirect } from '../server/answers.ts';
import { defaultDelay, type FailureKind } from '../server/failures.ts';
import type { Service } from '../service-addresses.ts';
import type { Handler, Services } from '../services.ts';
import { frame, logo } from './frame.ts';
import { html } from './markup.ts';

/**
 * The first part of a pair is the value of the option and the `answer` of the rule; the second is
 * what the user reads, both in the choice and in the table of rules.
 */
const kinds: readonly (readonly [FailureKind, string])[] = [
  [401, '401 Unauthorized, as after the end of a session'],
  [403, '403 Forbidden'],
  [404, '404 Not found'],
  [503, '503 Service unavailable'],
  ['silence', 'No answer'],
  ['hang-up', 'The connection breaks'],
  ['slow', `A slow answer, after ${defaultDelay / 1000} s`],
  ['overtaken', 'Every second answer overtakes the one before'],
  ['graphql-errors', 'GraphQL errors without data'],
];

/** What the page can end for an account: the button's name and text, and the action. */
const endings: readonly (readonly [string, string, (grants: Grants, user: string) => void])[] = [
  ['end-sign-ins', 'End sign-ins', (grants, user) => grants.endStay(user)],
  ['end-sessions', 'End web sessions', (grants, user) => grants.endSessions('session', user)],
  ['end-masquerade', 'End masquerade', (grants, user) => grants.endSessions('masquerade', user)],
];
/**
 * A button's name becomes the name of the posted field and its value is the user's id, so
 * `controlCloud` can tell from the field which action is meant and for whom. The masquerade isn't
 * among the endings, because it needs an answer of its own.
 */
const accountButtons = [...endings.map(([name, text]) => [name, text]), ['masquerade', 'Start masquerade']];

/** The page on which the user makes the cloud fail, and sees the suite's requests. `paths` are those that can fail. */
export function controlPage(paths: readonly string[]): Handler {
  // The paths are fixed when the handler is made, whereas the rules, the users and the requests
  // are read at each call.
  return (_call, services) => {
    const { failures, log, file } = services;
    const proof = html`<input type="hidden" name="proof" value="${formProof(services)}">`;
    // Gives undefined for a missing or unknown id. The table of rules then shows the id itself, or
    // “everybody” if the rule has no user.
    const nameOf = (id: string | undefined) => file.records.users.find((user) => user.id === id)?.displayName;
    const bar = html`<header class="bar">${logo}<nav aria-label="Local cloud"><a href="/" aria-current="page">Local cloud</a><a href="${services.places.regional('one', 'ohdev')}/">Dashboard</a></nav></header>`;
    const content = html`<section class="card">
<div class="intro"><h1>Let the cloud fail</h1><p>What you choose here happens to the next requests of every running copy of Tessaro.</p></div>
<form class="fields" method="post">
${proof}
<div class="pair">
<label>What happens<select name="answer">${kinds.map(([kind, text]) => html`<option value="${kind}">${text}</option>`)}</select></label>
<label>Where<select name="path"><option value="">Everywhere</option>${paths.map((path) => html`<option>${path}</option>`)}</select></label>
<label>Whose requests<select name="user"><option value="">Everybody’s</option>${file.records.users.map(({ id, displayName }) => html`<option value="${id}">${displayName}</option>`)}</select></label>
<label>How many<input name="times" type="number" min="1" placeholder="All, until you end it"></label>
</div>
<div class="actions"><button class="button" name="do" value="fail">Fail</button></div>
</form>
${
  failures.rules.length > 0 &&
  html`<form method="post">${proof}<table><thead><tr><th>What happens</th><th>Where</th><th>Whose</th><th>Left</th></tr></thead><tbody>
${failures.rules.map(
  ({ rule, left }) =>
    html`<tr><td>${kinds.find(([kind]) => kind === rule.answer)?.[1] ?? rule.answer}</td><td><code>${rule.path ?? 'everywhere'}</code></td><td>${nameOf(rule.user) ?? rule.user ?? 'everybody'}</td><td>${Number.isFinite(left) ? left : 'all'}</td></tr>`,
)}</tbody></table>
<div class="actions"><button class="button plain" name="do" value="calm">End all failures</button></div></form>`
}
</section>
<section class="card">
<h2>Accounts</h2>
<form method="post">${proof}<table><tbody>
${file.records.users.map(
  ({ id, displayName, email }) =>
    html`<tr><td>${displayName}<br><small>${email}</small></td><td><div class="actions">${accountButtons.map(([name, text]) => html`<button class="button plain small" name="${name}" value="${id}" aria-label="${text}: ${displayName}">${text}</button>`)}</div></td></tr>`,
)}</tbody></table></form>
<p>An app whose sign-in has ended finds out when it next renews its token, a web page with its next request. A masquerade session shows you the web portal as the teacher sees it.</p>
</section>
<section class="card">
<h2>Latest requests</h2>
<div class="scroll"><table><thead><tr><th>Time</th><th>Request</th><th>Answer</th><th>Account</th></tr></thead><tbody>
${log.requests
  .filter(({ service, path }) => !['control', 'pictures'].includes(service) && !isFileOfApp(service, path))
  .slice(-50)
  .reverse()
  .map(
    ({ time, method, path, status, user }) =>
      html`<tr><td>${new Date(time).toLocaleTimeString('en-GB')}</td><td><code>${method} ${path}</code></td><td>${status ?? 'none'}</td><td>${nameOf(user)}</td></tr>`,
  )}</tbody></table></div>
</section>`;
    return page(frame('Local cloud', content, { narrow: false, bar }));
  };
}

/** Files of a web app aren't listed, because it loads hundreds of them. */
function isFileOfApp(service: Service, path: string): boolean {
  // A path with a dot counts as a file: for the spinner, `/main.js` is left out of the list but
  // `/` stays. The filter runs before the cut to 50, so such files take no places in the list.
  return (service === 'spinner' || service === 'timer') && path.includes('.');
}

/**
 * Handles the posts of all the page's forms, which differ only in the fields they send.
 */
export const controlCloud: Handler = (call, services) => {
  const form = requireOwnForm(call, services);
  // An empty choice such as “Everywhere” is posted as an empty text and becomes undefined here, so
  // the rule gets no path.
  const text = (name: string) => form.get(name) || undefined;
  const masked = findUser(services, text('masquerade'))?.id;
  // Returns before the other fields are looked at, so a masquerade is never combined with an
  // ending or a failure.
  if (masked) return masquerade(services, masked);
  // A button sends its field only when it is the one pressed, so a press in the accounts table
  // matches one ending at most.
  for (const [name, , end] of endings) {
    const user = findUser(services, text(name))?.id;
    if (user) end(services.grants, user);
  }
  const user = findUser(services, text('user'))?.id;
  // Form values are texts but some kinds are numbers, hence the comparison as texts: “503” finds
  // the entry 503, and the rule gets the number.
  const kind = kinds.find(([each]) => String(each) === text('answer'))?.[0];
  // An empty field gives NaN, which isn't greater than 0, so the rule gets no limit, just as with
  // 0 or -2. With “3” it gets 3.
  const times = Number(text('times'));
  if (text('do') === 'calm') services.failures.clear();
  else if (kind) {
    services.failures.add({ answer: kind, path: text('path'), user, times: times > 0 ? times : undefined });
  }
  return redirect('/');
};

/**
 * Opens the dashboard with the organization's id in the query, and hands what `startMasquerade`
 * returns to the same redirect.
 */
function masquerade(services: Services, user: string): Answer {
  const supportedFrom = new URLSearchParams({ orgSupportOrgId: services.file.records.organization.id });
  return redirect(`${services.places.regional('one', 'ohdev')}/?${supportedFrom}`, startMasquerade(services, user));
}
