import { expect, test } from 'vitest';
import type { Sender } from '#platform/shell';
import { kindOf } from '#platform/shell';
import { createTestShell } from '../test-shell.ts';

const rights = { kind: 'menu', origins: ['https://app.example/suite'] };

test('a page keeps its id when it loads another address, and is destroyed only once', async () => {
  const shell = createTestShell();
  const window = shell.windows.create({ page: { rights } });
  const senders: Sender[] = [];
  let destroyed = 0;
  window.page.on('destroyed', () => (destroyed += 1));
  shell.channels.listen('hello', (sender) => senders.push(sender));
  await window.page.load('https://app.example/suite/');
  const page = shell.simulate.page(window.page);
  page.send('hello');
  await window.page.load('https://elsewhere.example/');
  page.send('hello');
  expect(senders.map(({ id, kind }) => [id, kind])).toEqual([
    [window.page.id, 'menu'],
    [window.page.id, undefined],
  ]);
  expect(shell.windows.ofPage(senders[0]!)).toBe(window);
  window.destroy();
  window.page.destroy();
  expect(destroyed).toBe(1);
  window.page.send('too-late');
  expect(page.heard).toEqual([]);
});

test("a press that a busy page reports late doesn't bring its window in front of a newer one", async () => {
  const shell = createTestShell();
  const [board, next] = [shell.windows.create({ page: { rights } }), shell.windows.create({})];
  await board.page.load('https://app.example/suite');
  const press = (at: number) => shell.simulate.page(board.page).report({ type: 'press', at });
  next.focus();
  press(Date.now() - 300);
  expect(next.isFocused()).toBe(true);
  press(Date.now() + 1);
  expect(board.isFocused()).toBe(true);
  next.focus();
  // The clock was put back by an hour since.
  press(Date.now() - 3_600_000);
  expect(board.isFocused()).toBe(true);
});

test('messages sent while a document loads arrive when it starts', async () => {
  const shell = createTestShell();
  const { page } = shell.windows.create({ page: { rights } });
  page.send('before any document');
  const loaded = page.load('https://app.example/suite');
  page.send('menu', new Uint8Array([1, 2]), undefined);
  await loaded;
  expect(shell.simulate.page(page).heard).toEqual([{ channel: 'menu', args: [new Uint8Array([1, 2]), undefined] }]);
});

test("a call has only one handler, and the page gets the handler's error", async () => {
  const shell = createTestShell();
  const { page } = shell.windows.create({ page: { rights } });
  await page.load('https://app.example/suite');
  const { call } = bind(shell.simulate.page(page));
  await expect(call('add', 1, 2)).rejects.toThrow('Nobody answers "add"');
  const remove = shell.channels.answer('add', (_sender, one, other) => Number(one) + Number(other));
  expect(() => shell.channels.answer('add', () => 0)).toThrow('answered already');
  expect(await call('add', 1, 2)).toBe(3);
  remove();
  shell.channels.answer('add', async () => {
    throw new TypeError('no numbers');
  });
  await expect(call('add')).rejects.toMatchObject({ name: 'TypeError', message: 'no numbers' });
  shell.channels.answer('count', async () => 1n);
  await expect(call('count')).rejects.toThrow('BigInt');
});

test('running a script fails if the document never loads or is gone', async () => {
  const { page } = createTestShell().windows.create({});
  await expect(page.run('1')).rejects.toThrow('shows no document');
  void page.load('https://app.example/');
  const early = page.run('1');
  page.stop();
  await expect(early).rejects.toThrow('is gone');
});

test('a page without rights has no channels', async () => {
  const shell = createTestShell();
  const { page } = shell.windows.create({});
  await page.load('https://app.example/suite');
  shell.channels.answer('add', () => 1);
  await expect(shell.simulate.page(page).call('add')).rejects.toThrow('no channels');
});

test.each([
  ['the permitted address has rights', 'https://app.example/suite', 'https://app.example', true],
  ['an address below the permitted one has rights', 'https://app.example/suite/a?b#c', 'https://app.example', true],
  ['an address with a longer name has no rights', 'https://app.example/suites', 'https://app.example', false],
  ['an address with another origin has no rights', 'https://app.example/suite', 'https://evil.example', false],
  [
    'a host that only starts with the same name has no rights',
    'https://app.example.evil.example/suite',
    'https://app.example.evil.example',
    false,
  ],
  ['an invalid address has no rights', 'about:blank', 'https://app.example', false],
  ['a page of the suite has only its own rights', 'file:///opt/pages/index.html#/', 'file:', false],
])('%s', (_, url, origin, holds) => {
  expect(kindOf(rights, origin, url)).toBe(holds ? 'menu' : undefined);
  expect(kindOf({ kind: 'own', origins: ['file:'] }, origin, url)).toBe(origin === 'file:' ? 'own' : undefined);
});

function bind(page: { call(channel: string, ...args: readonly unknown[]): Promise<unknown> }) {
  return { call: page.call.bind(page) };
}
