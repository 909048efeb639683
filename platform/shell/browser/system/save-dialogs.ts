import { existsSync, statSync } from 'node:fs';
import { basename, dirname, isAbsolute, join, resolve } from 'node:path';
import { cleanFileName } from '#common/node';
import type { Dialogs, Folder, SaveDialogOptions, ShellWindow } from '#platform/shell';
import type { SaveQuestion } from '#platform/shell/wire';
import type { ScreenQuestions } from './screen-questions.ts';

/** Asks where to save a file, again and again until the user has chosen a usable path or cancelled. */
export class SaveDialogs implements Dialogs {
  readonly #questions: ScreenQuestions;
  readonly #folders: Readonly<Record<Folder, string>>;

  constructor(questions: ScreenQuestions, folders: Readonly<Record<Folder, string>>) {
    this.#questions = questions;
    this.#folders = folders;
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
    let question: SaveQuestion = {
      window: window?.id,
      title: title || 'Save as',
      name: basename(defaultPath),
      folder: first,
      folders,
    };
    let confirmed = '';
    for (;;) {
      const answer = await this.#questions.ask('save-dialog', question);
      if (!answer) return undefined;
      const name = withExtension(answer.name.trim(), extensions);
      const path = resolve(answer.folder, name);
      const problem = problemOfName(name) ?? problemOf(path, confirmed);
      if (!problem) return path;
      if (problem.kind === 'exists') confirmed = path;
      question = { ...question, ...answer, problem };
    }
  }
}

function problemOfName(name: string): SaveQuestion['problem'] {
  // The name may be a full path, whose drive contains a colon.
  const last = isAbsolute(name) ? basename(name) : name;
  if (cleanFileName(last) === last) return undefined;
  return { kind: 'unusable', text: 'A file name can’t contain any of these signs: < > : " ? * |' };
}

/** Returns what is wrong with a path. Choosing the same existing file twice confirms that it may be replaced. */
function problemOf(path: string, confirmed: string): SaveQuestion['problem'] {
  if (!isFolder(dirname(path))) return { kind: 'unusable', text: `There is no folder ${dirname(path)}.` };
  if (isFolder(path)) return { kind: 'unusable', text: `“${basename(path)}” is a folder.` };
  if (path === confirmed || !existsSync(path)) return undefined;
  return { kind: 'exists', text: `“${basename(path)}” exists already. Do you want to replace it?` };
}

function isFolder(path: string): boolean {
  return statSync(path, { throwIfNoEntry: false })?.isDirectory() ?? false;
}

function withExtension(name: string, extensions: readonly string[]): string {
  const [first] = extensions;
  const known = extensions.some((extension) => name.toLowerCase().endsWith(`.${extension.toLowerCase()}`));
  return !first || first === '*' || known ? name : `${name}.${first}`;
}
