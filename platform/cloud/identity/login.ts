import { randomUUID } from 'node:crypto';
import type { User } from '../records.ts';
import { page, redirect } from '../server/answers.ts';
import type { Call } from '../server/call.ts';
import { regions, stages } from '../service-addresses.ts';
import type { Handler, Services } from '../services.ts';
import { accountChoice } from '../web/account-choice.ts';
import { type PageTexts, textsFor } from '../web/page-texts.ts';
import { portraitFor } from '../web/portrait.ts';
import { registerPage } from '../web/register-page.ts';
import { askForAccount, takeAccount } from './authorize.ts';
import { findUser, requireOwnForm, signIn, userOfBrowser } from './visitor.ts';

/**
 * Signs a browser in for the maker's web pages. For a web app with a client id, only that app's own addresses are
 * allowed as targets.
 */
export const askToLogIn: Handler = (call, services) =>
  isForApp(call)
    ? askForAccount(call, services)
    : page(accountChoice({ call, services, app: 'Quilvane', known: userOfBrowser(call, services) }));

export const logIn: Handler = (call, services) => {
  if (isForApp(call)) return takeAccount(call, services);
  const user = findUser(services, requireOwnForm(call, services).get('account'));
  return user ? redirect(whereTo(call, services), signIn(call, services, user.id)) : askToLogIn(call, services);
};

export const askToRegister: Handler = (call, services) => page(registerPage({ call, services }));

export const register: Handler = (call, services) => {
  const form = requireOwnForm(call, services);
  const [firstName = '', lastName = '', email = ''] = ['first-name', 'last-name', 'email'].map((name) =>
    (form.get(name) ?? '').trim().slice(0, 100),
  );
  const stage = stages.find((one) => regions[one] === form.get('region')) ?? call.stage;
  const problem = findProblem({ firstName, email }, services, textsFor(call));
  if (problem) return page(registerPage({ call, services, given: form, problem }), 400);
  const user: User = {
    id: randomUUID(),
    email,
    displayName: `${firstName} ${lastName}`.trim(),
    firstName,
    lastName,
    jobTitle: 'Teacher',
    countryCode: stage === 'ohdev' ? 'US' : 'DE',
    languageCode: 'en',
    region: regions[stage],
    portrait: portraitFor(email),
  };
  services.file.change(({ users }) => users.push(user));
  return redirect(whereTo(call, services), signIn(call, services, user.id));
};

function isForApp({ url }: Call): boolean {
  return url.searchParams.has('client_id') || url.searchParams.has('redirect_uri');
}

function findProblem(
  { firstName, email }: Pick<User, 'firstName' | 'email'>,
  { file }: Services,
  texts: PageTexts,
): string | undefined {
  if (firstName === '') return texts.enterFirstName;
  if (!/^[^\s@]+@[^\s@]+$/.test(email)) return texts.enterEmail;
  const taken = file.records.users.some((user) => user.email.toLowerCase() === email.toLowerCase());
  return taken ? texts.emailTaken : undefined;
}

/**
 * Returns the page to open after the login. It must belong to the cloud, because a link must not lead a signed-in user
 * anywhere else.
 */
function whereTo(call: Call, { places }: Services): string {
  const { searchParams } = call.url;
  const target = searchParams.get('continue') ?? searchParams.get('redirect_uri') ?? '';
  return places.has(target) ? target : `${places.regional('one', call.stage)}/`;
}
