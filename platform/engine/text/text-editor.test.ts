import { beforeEach, expect, test } from 'vitest';
import { KeyModifiers, TextAlignment } from '../vocabulary.ts';
import { isRightToLeft } from './direction.ts';
import { preferRightToLeft, type RichText, type Run, toPlainText, toRichText } from './rich-text.ts';
import { TextEditor } from './text-editor.ts';

const { None, Control } = KeyModifiers;

let text: RichText;
let editor: TextEditor;

function edit(initial: string): void {
  text = toRichText(initial);
  editor = new TextEditor({
    get text() {
      return text;
    },
    layout: { height: 0, lines: [] },
    write: (next) => {
      text = next;
    },
    changed: () => {},
  });
}

beforeEach(() => edit('one two\nthree'));

function runs(): [string, boolean][][] {
  return text.paragraphs.map((paragraph) => paragraph.runs.map(({ text, look }: Run) => [text, look.isBold]));
}

test('typed text has the format of the text that it follows or replaces, or one chosen for it', () => {
  editor.select(4, 7);
  editor.press('B', Control);
  editor.type('2');
  expect(runs()[0]).toEqual([
    ['one ', false],
    ['2', true],
  ]);
  editor.press('b', Control);
  editor.type('!');
  expect(runs()[0]).toEqual([
    ['one ', false],
    ['2', true],
    ['!', false],
  ]);
  editor.select(4, 5);
  editor.press('Backspace', None);
  editor.type('3');
  expect(runs()[0]![1]).toEqual(['3', true]);
});

test('a format that is chosen before the first letter applies to it', () => {
  edit('');
  editor.press('b', Control);
  editor.type('1');
  expect(runs()).toEqual([[['1', true]]]);
});

test('Enter keeps the alignment of the divided line, and joined lines take that of the first', () => {
  editor.select(0, 0);
  editor.align(TextAlignment.Center);
  editor.select(3, 3);
  editor.press('Enter', None);
  expect(text.paragraphs.map(({ alignment }) => alignment)).toEqual([
    TextAlignment.Center,
    TextAlignment.Center,
    undefined,
  ]);
  editor.select(9, 9);
  editor.press('Backspace', None);
  expect(toPlainText(text)).toBe('one\n twothree');
  expect(text.paragraphs.at(-1)!.alignment).toBe(TextAlignment.Center);
});

test('a line typed after an Arabic one stays right-to-left even if it begins with a Latin word', () => {
  text = preferRightToLeft(toRichText('ماء'));
  editor.select(3, 3);
  editor.type('\nPDF ماء');
  expect(text.paragraphs.map(isRightToLeft)).toEqual([true, true]);
});

test.each([
  ['a letter', 'ab', 2, None, 'a'],
  ['an emoji of several characters', 'a👨‍👩‍👧‍👦', 12, None, 'a'],
  ['only the mark of a letter', 'بَ', 2, None, 'ب'],
  ['a line break', 'a\nb', 2, None, 'ab'],
  ['a word with Control', 'one two', 7, Control, 'one '],
  ['nothing at the start', 'ab', 0, None, 'ab'],
])('Backspace deletes %s', (_, before, caret, modifiers, after) => {
  edit(before);
  editor.select(caret, caret);
  editor.press('Backspace', modifiers);
  expect(toPlainText(text)).toBe(after);
});

test('a selection stays within a text that another user has shortened', () => {
  editor.select(2, 13);
  text = toRichText('one');
  expect(editor.range).toEqual({ from: 2, to: 3 });
  editor.type('x');
  expect(toPlainText(text)).toBe('onx');
});

test('a text can’t grow beyond its maximum length', () => {
  editor.type('x'.repeat(60_000));
  expect(toPlainText(text)).toHaveLength(50_000);
  expect(editor.insert(toRichText('more'))).toBe(false);
});

test.each([
  ['keeps its place in a text that another user changes', false, 3],
  ['moves behind text that the user has restored', true, 7],
])('the caret %s', (_, isOwn, expected) => {
  edit('one');
  editor.select(3, 3);
  const before = text;
  text = toRichText('one two');
  editor.keepPlace(before, isOwn);
  expect(editor.caret).toBe(expected);
});
