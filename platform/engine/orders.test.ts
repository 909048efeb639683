import { expect, test } from 'vitest';
import { BoardDocument } from './document/document.ts';
import { Slides } from './slides.ts';

test('slides keep their order when new, copied and moved ones go to the same place a hundred times', () => {
  const document = new BoardDocument('ada', () => {});
  document.run(['a', 'z'].map((id, order) => ({ type: 'put', record: { kind: 'slide', id, order } })));
  const slides = new Slides(
    document,
    (changes) => document.run(changes) !== undefined,
    () => {},
  );
  const ids = () => slides.all.map(({ id }) => id);
  for (let round = 0; round < 100; round++) {
    const before = ids();
    const added = slides.add(1);
    expect(ids()).toEqual([before[0], added, ...before.slice(1)]);
    slides.duplicate(['a']);
    expect([ids()[0], ...ids().slice(2)]).toEqual([before[0], added, ...before.slice(1)]);
    const [first, second, third, ...others] = ids();
    slides.move(2, 1);
    expect(ids()).toEqual([first, third, second, ...others]);
  }
});
