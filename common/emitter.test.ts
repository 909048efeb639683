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

test('a listener that fails is logged and does not silence the others', () => {
  const said = vi.spyOn(console, 'error').mockReturnValue();
  const emitter = new Emitter<{ said: [word: string] }>();
  const heard: string[] = [];
  emitter.on('said', () => {
    throw new Error('out of order');
  });
  emitter.on('said', (word) => heard.push(word));
  emitter.emit('said', 'a');
  expect(heard).toEqual(['a']);
  expect(said).toHaveBeenCalledWith(expect.stringContaining('said'), expect.any(Error));
  said.mockRestore();
});
