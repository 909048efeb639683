import { existsSync, statSync } from 'node:fs';
import { basename, dirname, isAbsolute, join, resolve } from 'node:path';
import { cleanFileName } from '#common/node';
import type { Dialogs, Folder, SaveDialogOptions, ShellWindow } from '#platform/shell';
import type { SaveQuestion } from '#platform/shell/wire';
import type { ScreenQuestions } from './screen-questions.ts';
import type { SystemTexts } from './system-texts.ts';

/** Asks where to save a file, again and again until the user has chosen a usable path or cancelled. */
export class SaveDialogs implements Dialogs {
  readonly #questions: ScreenQuestions;
  readonly #folders: Readonly<Record<Folder, string>>;

  readonly #texts: () => SystemTexts;

  constructor(questions: ScreenQuestions, folders: Readonly<Record<Folder, string>>, texts: () => SystemTexts) {
    this.#questions = questions;
    this.#folders = folders;
    this.#texts = texts;
  }

  async save(
    { title, defaultPath = '', filters = [] }: SaveDialogOptions,
    window?: ShellWindow,
  ): Promise<string | undefined> {
    const { home, documents } = this.#folders;
    const extensions = filters.flatMap((filter) => filter.extensions);
    const first = isAbsolute(defaultPath) ? dirname(defaultPath) : documents;
    const defaultFolders = [documents, ...['Desktop', 'Downloads', 'Pictures'].map((name) => join(home, name))];
    const folders = [...new Set([first, ...defaultFolders])]
      .filter(isFolder)
      .map((path) => ({ label: basename(path), path }));
    const texts = this.#texts();
    let question: SaveQuestion = {
      window: window?.id,
      title: title || texts['save-as'],
      name: basename(defaultPath),
      folder: first,
      folders,
      labels: {
        name: texts['file-name'],
        folder: texts.folder,
        cancel: texts.cancel,
        save: texts.save,
        replace: texts.replace,
      },
    };
    let confirmed = '';
    for (;;) {
      const answer = await this.#questions.ask('save-dialog', question);
      if (!answer) return undefined;
      const name = withExtension(answer.name.trim(), extensions);
      const path = resolve(answer.folder, name);
      const problem = problemOfName(name, texts) ?? problemOf(path, confirmed, texts);
      if (!problem) return path;
      if (problem.kind === 'exists') confirmed = path;
      question = { ...question, ...answer, problem };
    }
  }
}

function problemOfName(name: string, texts: SystemTexts): SaveQuestion['problem'] {
  // The name may be a full path, whose drive contains a colon.
  const last = isAbsolute(name) ? basename(name) : name;
  if (cleanFileName(last) === last) return undefined;
  return { kind: 'unusable', text: texts['unusable-name'].replace('{signs}', '< > : " ? * |') };
}

/** Returns what is wrong with a path. Choosing the same existing file twice confirms that it may be replaced. */
function problemOf(path: string, confirmed: string, texts: SystemTexts): SaveQuestion['problem'] {
  const about = (text: string, name: string) => text.replace('{name}', () => name);
  if (!isFolder(dirname(path))) return { kind: 'unusable', text: about(texts['no-folder'], dirname(path)) };
  if (isFolder(path)) return { kind: 'unusable', text: about(texts['is-folder'], basename(path)) };
  if (path === confirmed || !existsSync(path)) return undefined;
  return { kind: 'exists', text: about(texts['file-exists'], basename(path)) };
}

function isFolder(path: string): boolean {
  return statSync(path, { throwIfNoEntry: false })?.isDirectory() ?? false;
}

function withExtension(name: string, extensions: readonly string[]): string {
  const [first] = extensions;
  const known = extensions.some((extension) => name.toLowerCase().endsWith(`.${extension.toLowerCase()}`));
  return !first || first === '*' || known ? name : `${name}.${first}`;
}
