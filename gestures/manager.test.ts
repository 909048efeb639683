// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test } from 'vitest';
import { DrawGestureRecognizer, GestureManager } from '#gestures';
import { Stage } from './stage.fixture.ts';

let stage: Stage;
let heard: string[];
/**
 * `then` runs inside the handler, so it can change the manager while an event is still being
 * passed on.
 */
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

test('recognizers get an event in the order added, including one added meanwhile, but not one removed', () => {
  const removed = draw('removed');
  const added = draw('added');
  const first = draw('first', () => {
    // This runs before the loop reaches `removed`. A Set skips an entry deleted before its turn,
    // and visits one added during the loop last.
    stage.manager.removeGestureRecognizer(removed);
    stage.manager.addGestureRecognizer(added);
  });
  // Adding `first` twice leaves a single entry in its original place, so it reports one start.
  for (const recognizer of [first, first, removed, draw('last')]) stage.manager.addGestureRecognizer(recognizer);
  stage.pointer('down', {});
  expect(heard).toEqual(['first start', 'last start', 'added start']);
});

// Presses are heard on the surface only, but moves and lifts on the window, which events from the
// body reach by bubbling.
test('a gesture begins only on the surface, but continues outside it', () => {
  stage.manager.addGestureRecognizer(draw('draw'));
  stage.pointer('down', { on: document.body });
  expect(heard).toEqual([]);
  stage.pointer('down', {});
  stage.pointer('move', { on: document.body, at: 1 });
  stage.pointer('up', { on: document.body, at: 2 });
  expect(heard).toEqual(['draw start', 'draw update', 'draw complete']);
});

test('a manager without a surface handles the whole window, until it is destroyed', () => {
  const manager = new GestureManager();
  manager.addGestureRecognizer(draw('draw'));
  stage.pointer('down', { on: document.body });
  expect(heard).toEqual(['draw start']);
  // This ends the gesture without a cancel event. The listeners are gone too, so the next press
  // starts nothing.
  manager.destroy();
  stage.pointer('up', { on: document.body });
  stage.pointer('down', { on: document.body });
  expect(heard).toEqual(['draw start']);
});
