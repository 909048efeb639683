// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { UnderlayContainer } from './underlay-container.ts';

const matrix = { a: 2, b: 0, c: 0, d: 2, e: 10, f: 20 };
const size = { width: 320, height: 180 };

test('page elements are placed where the engine puts them, also those already in the container', () => {
  document.body.innerHTML = '<div id="under"></div>';
  const container = document.querySelector('#under')!;
  const underlay = new UnderlayContainer('under');
  const video = document.createElement('video');
  expect(underlay.updateObject('video', matrix, size, 3)).toBe(false);
  expect([underlay.addObject('video', video), underlay.addObject('video', video)]).toEqual([true, false]);
  expect(underlay.updateObject('video', matrix, size, 3)).toBe(true);
  expect(video.style).toMatchObject({ transform: 'matrix(2, 0, 0, 2, 10, 20)', width: '320px', zIndex: '3' });

  const page = document.createElement('iframe');
  Object.assign(container, { objects: { page } });
  expect(underlay.updateObject('constructor', matrix, size, 1)).toBe(false);
  expect(underlay.updateObject('page', matrix, size, 1)).toBe(true);
  expect(container.children).toHaveLength(2);
  underlay.clearObjects();
  expect(container.children).toHaveLength(0);
  expect(underlay.addObject('video', video)).toBe(true);
});
