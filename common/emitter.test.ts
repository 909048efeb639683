import { expect, test, vi } from 'vitest';
import { Emitter } from '#common';

test('listeners are called in order, those added with "once" only once, and a remover removes only its own', () => {
  const emitter = new Emitter<{ said: [word: string] }>();
  const heard: string[] = [];
  const same = (word: string) => heard.push(`same ${word}`);
  const removeFirst = emitter.on('said', same);
  emitter.on('said', same);
  emitter.once('said', (word) => heard.push(`once ${word}`));
  emitter.emit('said', 'a');
  removeFirst();
  removeFirst();
  emitter.emit('said', 'b');
  expect(heard).toEqual(['same a', 'same a', 'once a', 'same b']);
});

test("a listener that removes itself during an event doesn't stop the others", () => {
  const emitter = new Emitter<{ said: [] }>();
  const heard: string[] = [];
  const leave = emitter.on('said', () => leave());
  emitter.on('said', () => heard.push('second'));
  emitter.emit('said');
  expect(heard).toEqual(['second']);
});

test('the error of a failing listener is logged, and the next listener is still called', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const emitter = new Emitter<{ said: [] }>();
  const heard: string[] = [];
  const failure = new Error('broken');
  emitter.on('said', () => {
    throw failure;
  });
  emitter.on('said', () => heard.push('second'));
  emitter.emit('said');
  expect(heard).toEqual(['second']);
  expect(log).toHaveBeenCalledWith(expect.stringContaining('"said"'), failure);
  log.mockRestore();
});
