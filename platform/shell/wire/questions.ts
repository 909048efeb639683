import type { Rect, Size } from '#common';

/** Requests from the main process to the screen: the arguments and the result of each. */
type ScreenQuestions = {
  /** Prepares a capture of the displays. Resolves when a picture can be taken at once. */
  'prepare-capture': [{ display: number }, undefined];
  /**
   * Takes the picture, with everything that the displays show at the time of this request. Resolves when they may
   * change again.
   */
  'take-picture': [{ display: number }, undefined];
  /** Returns a PNG of a display with everything on it, from the picture that was taken, if there is one. */
  'capture-display': [{ display: number }, Uint8Array];
  /**
   * Returns the position of a display in the browser's page, which shows `mark` from then on. It identifies the page,
   * because another browser may have one too.
   */
  'locate-display': [{ display: number; mark: string }, Rect];
  /** Returns small pictures of displays and windows. Windows are complete, even if another one covers them. */
  thumbnails: [{ displays: readonly number[]; windows: readonly number[]; size: Size }, Thumbnails];
  /** Puts a PNG on the clipboard. */
  copy: [{ png: Uint8Array }, undefined];
  /** Asks where to save a file. Returns undefined if the user cancels. */
  'save-dialog': [SaveQuestion, { folder: string; name: string } | undefined];
};

export interface Thumbnails {
  /** Data addresses, in the order asked for. */
  displays: readonly string[];
  windows: readonly { thumbnail: string; icon: string }[];
}

export interface SaveQuestion {
  /** The window that asks. The dialog is shown on its display. */
  window?: number;
  title: string;
  name: string;
  folder: string;
  folders: readonly { label: string; path: string }[];
  labels: { name: string; folder: string; cancel: string; save: string; replace: string };
  /** What was wrong with the last choice: the file exists already, or the name can't be used. */
  problem?: { kind: 'exists' | 'unusable'; text: string };
}

export type QuestionName = keyof ScreenQuestions;
export type Question<Name extends QuestionName> = ScreenQuestions[Name][0];
export type Answer<Name extends QuestionName> = ScreenQuestions[Name][1];

/** A request with its name. */
export type AnyQuestion = { [Name in QuestionName]: { name: Name; question: Question<Name> } }[QuestionName];

/** The id of what can be shared with a page: `screen:1` is a display, `window:7` a window. */
export type CaptureSourceId = `${'screen' | 'window'}:${number}`;
