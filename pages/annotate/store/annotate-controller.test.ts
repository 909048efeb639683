// @vitest-environment jsdom
import { expect, test, vi } from 'vitest';
import type { WhiteboardSDK } from '#whiteboard';
import type { PreferencesObject } from '../preferences/codec.ts';
import { AnnotateController } from './annotate-controller.ts';
import { annotateStore } from './annotate-store.ts';

test('preferences that arrive after Annotate was closed and opened again are ignored', async () => {
  const editor = { tool: 0, setTool: vi.fn(), resetUndoAndRedoStack: vi.fn() };
  const sdk = { editor, actions: { deleteDrawings: vi.fn() } } as unknown as WhiteboardSDK;
  const controller = new AnnotateController(sdk, annotateStore);
  const received = () => annotateStore.getState().receivedPreferences;
  const open = () => {
    let answer = (_: PreferencesObject) => {};
    const opened = controller.open(() => new Promise((resolve) => (answer = resolve)));
    return async (preferences: PreferencesObject) => {
      answer(preferences);
      await opened;
    };
  };
  const answerFirst = open();
  controller.close();
  const answerSecond = open();
  await answerFirst({ 'IDPConfig_V1.1': 'old' });
  expect(received()).toBeUndefined();
  await answerSecond({ 'IDPConfig_V1.1': 'new' });
  expect(received()).toEqual({ 'IDPConfig_V1.1': 'new' });
});
