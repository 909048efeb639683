// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test } from 'vitest';
import { DrawGestureRecognizer, GestureManager } from '#gestures';
import { Stage } from './stage.fixture.ts';

let stage: Stage;
let heard: string[];
const draw = (gestureName: string, then = () => {}) =>
  new DrawGestureRecognizer({
    gestureName,
    handler: ({ phase }) => {
      heard.push(`${gestureName} ${phase}`);
      then();
    },
  });

beforeEach(() => {
  stage = new Stage();
  heard = [];
});
afterEach(() => stage.destroy());

test('recognizers hear the same event in the order added; one added meanwhile too, one removed meanwhile not', () => {
  const removed = draw('removed');
  const added = draw('added');
  const first = draw('first', () => {
    stage.manager.removeGestureRecognizer(removed);
    stage.manager.addGestureRecognizer(added);
  });
  for (const recognizer of [first, first, removed, draw('last')]) stage.manager.addGestureRecognizer(recognizer);
  stage.pointer('down', {});
  expect(heard).toEqual(['first start', 'last start', 'added start']);
});

test('a press counts on the surface only, what follows it counts anywhere', () => {
  stage.manager.addGestureRecognizer(draw('draw'));
  stage.pointer('down', { on: document.body });
  expect(heard).toEqual([]);
  stage.pointer('down', {});
  stage.pointer('move', { on: document.body, at: 1 });
  stage.pointer('up', { on: document.body, at: 2 });
  expect(heard).toEqual(['draw start', 'draw update', 'draw complete']);
});

test('the whole window may be the surface; destroyed, the manager hears nothing', () => {
  const manager = new GestureManager();
  manager.addGestureRecognizer(draw('draw'));
  stage.pointer('down', { on: document.body });
  expect(heard).toEqual(['draw start']);
  manager.destroy();
  stage.pointer('up', { on: document.body });
  stage.pointer('down', { on: document.body });
  expect(heard).toEqual(['draw start']);
});
