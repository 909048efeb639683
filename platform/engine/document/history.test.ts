import { expect, test } from 'vitest';
import { type Change, type ObjectRecord, WhiteboardDocument } from './document.ts';
import { History } from './history.ts';

function object(id: string, order: number): ObjectRecord {
  return { kind: 'ink', id, order, lineType: 2, color: '#000000', opacity: 1, hardness: 1, area: [] };
}
const add = (id: string, order: number): Change => ({ type: 'add', slide: 'slide', object: object(id, order) });
const remove = (id: string): Change => ({ type: 'remove', object: id });
const color = (id: string, value: string): Change => ({ type: 'change', object: id, values: { color: value } });

function open() {
  let told = 0;
  const document = new WhiteboardDocument(['slide'], () => {});
  const history = new History(document, () => told++);
  const objects = () => document.slide('slide')!.objects.map(({ id, color }) => `${id} ${color}`);
  return { history, objects, told: () => told };
}

test('each takes back what is theirs, and everything comes back in its place', () => {
  const { history, objects } = open();
  history.run('ada', [add('a', 1)]);
  history.run('ben', [add('b', 2)]);
  history.run('ada', [add('c', 3), color('a', '#ff0000')]);
  expect(history.undo('ben')).toBe(true);
  expect(history.undo('ben')).toBe(false);
  expect(objects()).toEqual(['a #ff0000', 'c #000000']);
  history.redo('ben');
  expect(objects()).toEqual(['a #ff0000', 'b #000000', 'c #000000']);
  history.undo('ada');
  expect(objects()).toEqual(['a #000000', 'b #000000']);
  history.redo('ada');
  expect(objects()).toEqual(['a #ff0000', 'b #000000', 'c #000000']);
});

test('a step whose objects others have deleted is passed over', () => {
  const { history, objects, told } = open();
  history.run('ada', [add('a', 1)]);
  history.run('ada', [add('b', 2)]);
  history.run('ben', [remove('b')]);
  expect(history.run('ada', [color('b', '#ff0000'), remove('b')])).toBe(false);
  expect(told()).toBe(3);
  expect(history.undo('ada')).toBe(true);
  expect(objects()).toEqual([]);
  expect([history.canUndo('ada'), history.canRedo('ada'), history.canUndo('ben')]).toEqual([false, true, true]);
});

test('a new step ends the way forward of its author only', () => {
  const { history } = open();
  for (const author of ['ada', 'ben']) {
    history.run(author, [add(author, 1)]);
    history.undo(author);
  }
  history.run('ada', [add('new', 2)]);
  expect([history.canRedo('ada'), history.canRedo('ben')]).toEqual([false, true]);
  history.reset();
  expect([history.canUndo('ada'), history.canRedo('ben')]).toEqual([false, false]);
});
