/*
 * Gives getArgument a fake bridge, with a flag that has no value, a value that contains "=", and a
 * key that is only the end of a longer one.
 */
import { expect, test } from 'vitest';
import { getArgument } from '#common';

const page = { deskhost: { getProcessArguments: () => ['--bare', '--preferred-languages=en-GB,fr', '--config=a=b'] } };

test.each([
  ['preferred-languages', 'en-GB,fr'],
  ['config', 'a=b'],
  ['bare', undefined],
  ['languages', undefined],
])('the argument %s is %s', (key, value) => expect(getArgument(page, key)).toBe(value));

test('without a bridge, an argument is undefined', () => expect(getArgument({}, 'config')).toBeUndefined());
