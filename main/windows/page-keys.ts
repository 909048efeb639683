import { ARROW_KEY_RTL_LANGUAGES, Environment } from '#common';
import { type DeclaredKey, type KeyInput, shell, type View } from '#platform/shell';
import { DEFAULT_ENVIRONMENT } from '../configuration/index.ts';

/** For each arrow key, whether it moves the focus backwards, in left-to-right and in right-to-left languages. */
const goesBack: Readonly<Record<string, { ltr: boolean; rtl: boolean }>> = {
  ArrowUp: { ltr: true, rtl: true },
  ArrowDown: { ltr: false, rtl: false },
  ArrowLeft: { ltr: true, rtl: false },
  ArrowRight: { ltr: false, rtl: true },
};

/** The keys that a page must declare so that `remapArrowKeyNavigation` receives them. */
export const arrowKeys: readonly DeclaredKey[] = Object.keys(goesBack).map((key) => ({ key }));

/** The keys for 1 and 0 with Alt and Shift, on different keyboards. Testers toggle feature flags with them. */
const flagKeys: readonly DeclaredKey[] = ['1', '!', '0', ')', '='].map((key) => ({
  key,
  modifiers: { alt: true, shift: true },
}));

/** Turns a page's arrow keys into Tab and Shift+Tab, so that pages only need an ordinary tab order. */
export function remapArrowKeyNavigation({ key, type }: KeyInput, page: View): void {
  const direction = ARROW_KEY_RTL_LANGUAGES.includes(shell().application.locale()) ? 'rtl' : 'ltr';
  const back = goesBack[key]?.[direction];
  if (back !== undefined) page.injectTab({ type, shift: back });
}

/** Handles keys of a page in the main process. */
export function takePageKeys(page: View, toggleDebugFeatureFlag: (input: KeyInput) => void): void {
  page.declareKeys(DEFAULT_ENVIRONMENT === Environment.PROD ? arrowKeys : [...arrowKeys, ...flagKeys]);
  page.on('key', (input) => {
    remapArrowKeyNavigation(input, page);
    toggleDebugFeatureFlag(input);
  });
}
