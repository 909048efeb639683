import { expect, test } from 'vitest';
import type { Project } from './project.ts';
import type { View } from './render/view.ts';
import { frameInView, noInsets, zoomToFit } from './zooming.ts';

test.each([
  ['a wide canvas', { width: 1600, height: 600 }, { x: 400, y: 0, width: 800, height: 600 }],
  ['a high canvas', { width: 800, height: 1000 }, { x: 0, y: 200, width: 800, height: 600 }],
])('on %s, the recorded frame has the proportions of the slide, in the middle of the view', (_, size, frame) => {
  const slide = { width: 1440, height: 1080 };
  expect(frameInView({ view: { x: 0, y: 0, zoom: 1 }, size }, slide)).toEqual(frame);
  const { x, y, width, height } = frame;
  expect(frameInView({ view: { x: 100, y: 50, zoom: 2 }, size }, slide)).toEqual({
    x: 100 + x / 2,
    y: 50 + y / 2,
    width: width / 2,
    height: height / 2,
  });
});

test.each([
  ['zooming to fit doesn’t enlarge a small drawing', 100, 800, 1, 1],
  ['zooming to fit shrinks a large drawing', 1600, 800, 1, 0.5],
  ['zooming to fit shows the slide of a large screen on a phone', 1920, 360, 1, 0.1875],
  ['zooming to a chosen part fills the canvas with it', 100, 800, undefined, 8],
])('%s', (_, size, canvas, maxZoom, zoom) => {
  let seen: View | undefined;
  const look = (view: View) => {
    seen = view;
    return true;
  };
  const project = {
    insets: noInsets,
    board: { size: { width: canvas, height: canvas } },
    views: { look },
  } as unknown as Project;
  zoomToFit(project, { left: 0, top: 0, right: size, bottom: size }, maxZoom);
  expect(seen).toEqual({ zoom, x: (size - canvas / zoom) / 2, y: (size - canvas / zoom) / 2 });
});
