import { type Answer, asset } from '../server/answers.ts';
import { domain } from '../service-addresses.ts';
import type { Handler } from '../services.ts';
import consent from './consent.js?raw';
import { languageOf, textsIn } from './page-texts.ts';
import recorder from './recorder.js?raw';

/**
 * Scripts that stand in for third-party services on the maker's pages: they ask visitors for consent and record what
 * they do.
 */
export const consentScript: Handler = (call) => {
  const language = languageOf({ headers: { 'accept-language': call.url.searchParams.get('language') ?? '' } });
  const { cookies, cookiesMeaning, statistics, onlyNecessary, allowSelection, allowAll } = textsIn(language);
  const texts = { cookies, cookiesMeaning, statistics, onlyNecessary, allowSelection, allowAll };
  return scriptWith({ texts, language, domain }, consent);
};

export const recorderScript: Handler = () => scriptWith({ domain }, recorder);

function scriptWith(values: Readonly<Record<string, unknown>>, script: string): Answer {
  const constants = Object.entries(values).map(([name, value]) => `const ${name} = ${JSON.stringify(value)};\n`);
  return asset('text/javascript', constants.join('') + script);
}

/** Accepts the statistics. They can be seen in the request log. */
export const takeStatistics: Handler = () => ({ status: 204 });
