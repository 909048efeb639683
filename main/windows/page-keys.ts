import { ARROW_KEY_RTL_LANGUAGES, Environment } from '#common';
import { type DeclaredKey, type KeyInput, shell, type View } from '#platform/shell';
import { DEFAULT_ENVIRONMENT } from '../configuration/index.ts';

/** For each arrow whether the focus goes back, in a text that runs from left to right and in one that doesn't. */
const goesBack: Readonly<Record<string, { ltr: boolean; rtl: boolean }>> = {
  ArrowUp: { ltr: true, rtl: true },
  ArrowDown: { ltr: false, rtl: false },
  ArrowLeft: { ltr: true, rtl: false },
  ArrowRight: { ltr: false, rtl: true },
};

/** What a page must declare so that `remapArrowKeyNavigation` gets to see it. */
export const arrowKeys: readonly DeclaredKey[] = Object.keys(goesBack).map((key) => ({ key }));

/** The digits 1 and 0 with Alt and Shift, as keyboards write them: testers change feature flags with them. */
const flagKeys: readonly DeclaredKey[] = ['1', '!', '0', ')', '='].map((key) => ({
  key,
  modifiers: { alt: true, shift: true },
}));

/** Turns the arrow keys of a page into Tab and Shift+Tab, so that pages need no more than an ordinary tab order. */
export function remapArrowKeyNavigation({ key, type }: KeyInput, page: View): void {
  const direction = ARROW_KEY_RTL_LANGUAGES.includes(shell().application.locale()) ? 'rtl' : 'ltr';
  const back = goesBack[key]?.[direction];
  if (back !== undefined) page.injectTab({ type, shift: back });
}

/** Takes the keys from a page that the main process deals with itself. */
export function takePageKeys(page: View, toggleDebugFeatureFlag: (input: KeyInput) => void): void {
  page.declareKeys(DEFAULT_ENVIRONMENT === Environment.PROD ? arrowKeys : [...arrowKeys, ...flagKeys]);
  page.on('key', (input) => {
    remapArrowKeyNavigation(input, page);
    toggleDebugFeatureFlag(input);
  });
}
