import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import type { SaveQuestion } from '#platform/shell/wire';
import { createTestShell } from '../test-shell.ts';

test('the save dialog rejects file names that are invalid on Windows, with the reason', async () => {
  const here = process.platform;
  onTestFinished(() => void Object.defineProperty(process, 'platform', { value: here }));
  Object.defineProperty(process, 'platform', { value: 'win32' });
  const shell = createTestShell({ languages: ['de'] });
  const questions: SaveQuestion[] = [];
  const names = ['What is 1:2?', 'a|b.png', 'Ratio'];
  shell.simulate.answer('save-dialog', (question) => {
    questions.push(question);
    return { folder: question.folder, name: names[questions.length - 1]! };
  });
  const filters = [{ name: 'Images', extensions: ['png'] }];
  const path = await shell.dialogs.save({ title: '', defaultPath: 'annotation.png', filters });
  expect(path).toBe(join(shell.application.folder('documents'), 'Ratio.png'));
  expect(questions.map(({ name, problem }) => [name, problem?.kind])).toEqual([
    ['annotation.png', undefined],
    ['What is 1:2?', 'unusable'],
    ['a|b.png', 'unusable'],
  ]);
  expect(questions[0]).toMatchObject({ title: 'Speichern unter', labels: { cancel: 'Abbrechen' } });
});
