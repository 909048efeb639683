import { expect, test } from 'vitest';
import { insertAtStart } from './injected-script.ts';

test.each([
  ['<!doctype html><html><head>', '<!doctype html>[]<html><head>'],
  [
    '\n<!-- made by > hand -->\n<!DOCTYPE html PUBLIC "-//W3C">\n<script>',
    '\n<!-- made by > hand -->\n<!DOCTYPE html PUBLIC "-//W3C">[]\n<script>',
  ],
  ['<script>first()</script>', '[]<script>first()</script>'],
  ['\ufeff<!doctype html>ä', '\ufeff<!doctype html>[]ä'],
  ['', '[]'],
])('the script is inserted at the start of %j', (html, expected) => {
  expect(insertAtStart(Buffer.from(html), '[]').toString()).toBe(expected);
});
