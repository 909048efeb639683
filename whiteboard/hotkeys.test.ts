/*
 * Checks which action a key press leads to, without a real keyboard. Chords are written as text,
 * press turns them into key presses, and these go to the three hotkey functions with a situation
 * whose can-flags are all true. Tests that need less override single fields of that situation.
 */
import { expect, test } from 'vitest';
import { WhiteboardTool } from '#platform/engine';
import { historyHotkey, hotkeyTools, type KeyPress, slidesHotkey, toolHotkey } from './hotkeys.ts';
import { defaultVisibilityState } from './modules/visibility.ts';
import { whiteboardTools } from './whiteboard-tools.ts';

const all = {
  canUndo: true,
  canRedo: true,
  canAdd: true,
  canChangeToNext: true,
  canChangeToPrevious: true,
  visibility: defaultVisibilityState,
};

/** Turns a text such as "Ctrl+Shift+Z" into a key press. */
function press(chord: string): KeyPress {
  const keys = chord.split('+');
  return {
    normalizedKey: keys.at(-1)!,
    ctrlKey: keys.includes('Ctrl'),
    metaKey: keys.includes('Cmd'),
    altKey: keys.includes('Alt'),
    shiftKey: keys.includes('Shift'),
  };
}

test.each([
  ['Ctrl+Z', 'undo'],
  ['Cmd+Z', 'undo'],
  ['Ctrl+Shift+Z', 'redo'],
  ['Ctrl+Shift+Y', 'redo'],
  ['Cmd+Y', undefined],
  ['Z', 'selectZoomTool'],
  ['2', 'selectDrawTool'],
  ['Shift+2', undefined],
  ['`', 'selectAddMediaTool'],
  ['Ctrl+M', 'newSlide'],
  ['Cmd+ArrowRight', 'nextSlide'],
  ['Ctrl+Shift+ArrowLeft', 'jumpToFirstSlide'],
])('%s triggers %s', (chord, action) => {
  const key = press(chord);
  // The first function that knows the press decides. Z alone gets past the first two because both
  // need Ctrl or Cmd, whereas Cmd+Y is refused by all three.
  expect(historyHotkey(key, all) ?? slidesHotkey(key, all) ?? toolHotkey(key, all)).toBe(action);
});

test('every key of a tool selects that tool', () => {
  const keys = Object.values(WhiteboardTool).flatMap((tool) =>
    whiteboardTools[tool].keys.map((key) => ({ key, tool })),
  );
  // A key without a hotkey would give undefined for the tool, so the comparison with the expected
  // pair below would fail.
  const selected = keys.map(({ key }) => ({ key, tool: hotkeyTools[toolHotkey(press(key), all)!] }));
  expect(selected).toEqual(keys);
});

test('a shortcut for an unavailable action or a hidden control does nothing', () => {
  const visibility = { ...defaultVisibilityState, showPenTool: false, showSlidesMenu: false };
  expect(historyHotkey(press('Ctrl+Z'), { ...all, canUndo: false })).toBeUndefined();
  expect(toolHotkey(press('D'), { ...all, visibility })).toBeUndefined();
  expect(slidesHotkey(press('Ctrl+M'), { ...all, visibility })).toBeUndefined();
});
