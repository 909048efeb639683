import { afterEach, expect, test, vi } from 'vitest';
import { picture } from '../kinds/picture.ts';
import type { ObjectRecord } from '../records/index.ts';
import { Item } from './item.ts';

afterEach(() => vi.unstubAllGlobals());

/** A text whose letters take up only a part of its box. */
const kind = { ...picture, kind: 'text', visibleBoxOf: () => ({ left: 0, top: 0, right: 60, bottom: 30 }) } as never;
const label = { kind: 'text', id: 'label', slide: 's', order: 1, width: 100, height: 30 } as ObjectRecord;

/** An eraser's path beside the letters, of so many points that a worker subtracts it. */
const way = Array.from({ length: 300 }, (_, at) => [80 + (at % 2), at / 10]).flat();
const erased = { ...label, wipes: { one: { way, radius: 5 } } };

test('a text stays visible while a worker calculates what an eraser has left of it', () => {
  vi.stubGlobal(
    'Worker',
    class {
      postMessage() {}
    },
  );
  const again = { ...erased, wipes: { ...erased.wipes, two: { way, radius: 6 } } };
  const first = new Item(erased, kind, new Item(label, kind));
  const second = new Item(again, kind, first);
  expect([first.isSeen, second.isSeen]).toEqual([true, true]);
  const loaded = new Item(erased, kind);
  expect([first, second, loaded].map(({ bounds }) => bounds.right)).toEqual([100, 100, 100]);
});
