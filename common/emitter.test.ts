import { expect, test, vi } from 'vitest';
import { Emitter } from '#common';

test('listeners hear in order, once means once, and a remover takes away only its own', () => {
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

test('a listener that leaves while an event is told does not silence the others', () => {
  const emitter = new Emitter<{ said: [] }>();
  const heard: string[] = [];
  const leave = emitter.on('said', () => leave());
  emitter.on('said', () => heard.push('second'));
  emitter.emit('said');
  expect(heard).toEqual(['second']);
});

test('a listener that fails is logged, and the next hears all the same', () => {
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
