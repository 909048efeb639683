import type { Capture, Clipboard, Dialogs } from '#platform/shell';

function notYet(what: string): Promise<never> {
  return Promise.reject(new Error(`This desktop can't ${what} yet`));
}

export const dialogs: Dialogs = { save: () => notYet('show a save dialog') };

export const clipboard: Clipboard = {
  writeImage: () => notYet('put a picture on the clipboard'),
  writeText: () => notYet('put a text on the clipboard'),
};

export const capture: Capture = {
  screen: () => notYet('take a picture of a display'),
  sources: () => notYet('list what can be captured'),
};
