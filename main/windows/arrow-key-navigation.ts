import { type DeclaredKey, type KeyInput, shell, type View } from '#platform/shell';

/** For each arrow whether the focus goes back, in a text that runs from left to right and in one that doesn't. */
const goesBack: Readonly<Record<string, { ltr: boolean; rtl: boolean }>> = {
  ArrowUp: { ltr: true, rtl: true },
  ArrowDown: { ltr: false, rtl: false },
  ArrowLeft: { ltr: true, rtl: false },
  ArrowRight: { ltr: false, rtl: true },
};

const rightToLeftLocales: readonly string[] = ['ar', 'he', 'fa', 'ur'];

/** What a page must declare so that `remapArrowKeyNavigation` gets to see it. */
export const arrowKeys: readonly DeclaredKey[] = Object.keys(goesBack).map((key) => ({ key }));

/** Turns the arrow keys of a page into Tab and Shift+Tab, so that pages need no more than an ordinary tab order. */
export function remapArrowKeyNavigation({ key, type }: KeyInput, page: View): void {
  const direction = rightToLeftLocales.includes(shell().application.locale()) ? 'rtl' : 'ltr';
  const back = goesBack[key]?.[direction];
  if (back !== undefined) page.injectTab({ type, shift: back });
}
