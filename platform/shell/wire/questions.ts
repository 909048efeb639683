import type { Rect, Size } from '#common';

/** What the main process asks the screen: each question with what it carries and what answers it. */
export type ScreenQuestions = {
  /** Gets ready for a picture of the displays, and answers when it can be taken at once. */
  'prepare-capture': [{ display: number }, undefined];
  /** Takes it, with everything that is on the displays when this is asked, and answers when they may change again. */
  'take-picture': [{ display: number }, undefined];
  /** A PNG of a display with everything on it: from the picture that was taken, if one was. */
  'capture-display': [{ display: number }, Uint8Array];
  /** Where a display lies in the browser's page, which shows `mark` from now on: another browser may have a page too. */
  'locate-display': [{ display: number; mark: string }, Rect];
  /** Small pictures of displays and windows, whole even where another window lies over them. */
  thumbnails: [{ displays: readonly number[]; windows: readonly number[]; size: Size }, Thumbnails];
  /** Puts a PNG or a text on the clipboard. */
  copy: [{ png: Uint8Array } | { text: string }, undefined];
  /** Asks where to save a file; answers nothing when the person cancels. */
  'save-dialog': [SaveQuestion, { folder: string; name: string } | undefined];
};

export interface Thumbnails {
  /** Data addresses, in the order asked for. */
  displays: readonly string[];
  windows: readonly { thumbnail: string; icon: string }[];
}

export interface SaveQuestion {
  title: string;
  name: string;
  folder: string;
  folders: readonly { label: string; path: string }[];
  /** What came of the last answer: there is such a file already, or the name can't be used. */
  problem?: { kind: 'exists' | 'unusable'; text: string };
}

export type QuestionName = keyof ScreenQuestions;
export type Question<Name extends QuestionName> = ScreenQuestions[Name][0];
export type Answer<Name extends QuestionName> = ScreenQuestions[Name][1];

/** One of the questions with its name. */
export type AnyQuestion = { [Name in QuestionName]: { name: Name; question: Question<Name> } }[QuestionName];

/** Names what can be shared with a page: `screen:1` is a display, `window:7` a window. */
export type CaptureSourceId = `${'screen' | 'window'}:${number}`;
