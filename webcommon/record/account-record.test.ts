import { expect, test } from 'vitest';
import { randomFrom } from '../../common/engagement/random.fixture.ts';
import { Browsers } from './browsers.fixture.ts';

test('whatever tabs do and whoever signs in, every list is where it belongs, and no deleted one is back', async () => {
  for (let seed = 0; seed < 300; seed += 1) {
    const browsers = new Browsers(randomFrom(seed));
    await browsers.run(50);
    const { found, expected } = await browsers.find();
    expect(found, `seed ${seed}`).toEqual(expected);
  }
});
