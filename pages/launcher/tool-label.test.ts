/*
 * Checks where wordsOf splits a name; in each case the parts, joined again, give the whole name.
 */
import { expect, test } from 'vitest';
import { wordsOf } from './tool-label.tsx';

test.each([
  ['Rašyti pastabą', ['Rašyti ', 'pastabą']],
  ['Zufallsgenerator', ['Zufallsgenerator']],
  ['クラスアクティビティ', ['クラス', 'アクティビティ']],
  ['コインカウンター', ['コイン', 'カウンター']],
  ['画面共有', ['画面共有']],
  ['', ['']],
])('%s breaks only between words', (name, words) => expect(wordsOf(name)).toEqual(words));
