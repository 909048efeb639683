import { mkdirSync, readdirSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { installShell, shell } from '#platform/shell';
import { type BrowserShell, createTestShell } from '#platform/shell/browser';
import { isPermissionGranted } from './permissions.ts';
import { SaveHandshake } from './save-handshake.ts';
import { zenthraDocuments } from './zenthra-documents.ts';
import { getDefaultWindowBounds, getZTLoadConfig } from './zenthra-window.ts';

let desktop: BrowserShell;

beforeEach(() => {
  desktop = createTestShell();
  installShell(desktop);
});

const board = 'https://board.example/?mode=single';
const signIn = 'https://id.example/authorize?redirect_uri=https%3A%2F%2Feu.board.example%2Fdrive';

test.each([
  ['media', 'file:///suite/index.html', true],
  ['geolocation', 'file:///suite/index.html', false],
  ['media', 'https://board.example/lesson/1', true],
  ['geolocation', 'https://board.example/lesson/1', false],
  ['geolocation', board, true],
  ['media', 'https://eu.board.example/?mode=single', true],
  ['geolocation', 'https://eu.board.example/drive', false],
  ['media', 'https://id.example/authorize', false],
  ['media', 'https://board.example.attacker.example/?mode=single', false],
  ['media', 'http://board.example/?mode=single', false],
  ['media', 'no address', false],
])('permission %s for %s: %s', (permission, url, expected) => {
  expect(isPermissionGranted(permission, url, [board, ''], signIn)).toBe(expected);
});

test('a whiteboard opens in the middle of the work area, large enough to be used', () => {
  expect(getDefaultWindowBounds({ x: 100, y: 0, width: 2000, height: 1200 })).toEqual({
    x: 400,
    y: 180,
    width: 1400,
    height: 840,
  });
  expect(getDefaultWindowBounds({ x: 0, y: 0, width: 1000, height: 800 })).toMatchObject({ width: 960, height: 720 });
});

test.each([
  ['a teacher who is signed in there', {}, 'https://board.example/?mode=single&lang=de', false],
  [
    'a teacher who is offline',
    { isOnline: false, hasValidCookies: false },
    'https://board.example/?mode=single&lang=de',
    false,
  ],
  ['a guest', { isSignedIn: false, hasValidCookies: false }, 'https://board.example/?mode=single&lang=de', false],
  ['a teacher whose language is unknown', { languages: undefined }, board, false],
  [
    'a teacher who isn’t signed in there',
    { hasValidCookies: false },
    'https://id.example/?state=%7B%22a%22%3A1%2C%22lang%22%3A%22de%22%7D',
    true,
  ],
])('the address of the whiteboard for %s', (_, changes, url, needsAuthCookies) => {
  const config = getZTLoadConfig({
    isOnline: true,
    isSignedIn: true,
    hasValidCookies: true,
    singlePlayerAddress: board,
    signInAddress: 'https://id.example/?state=%7B%22a%22%3A1%7D',
    languages: 'de-AT,en',
    ...changes,
  });
  expect(config).toEqual({ url, needsAuthCookies });
});

describe('whiteboard documents', () => {
  const folder = () => join(shell().application.folder('user-data'), 'Zenthra');
  const bytes = (text: string) => new TextEncoder().encode(text);
  const textOf = ({ data }: { data?: Uint8Array }) => new TextDecoder().decode(data);

  test('each user has one document, which is replaced when it is saved under a new name', () => {
    zenthraDocuments.save('ada', 'Lesson 1', bytes('one'));
    zenthraDocuments.save('ben', 'Notes', bytes('his'));
    zenthraDocuments.save('ada', 'Lesson 2', bytes('two'));
    expect(readdirSync(folder()).sort()).toEqual(['.keep', 'ada_Lesson 2.zenthra', 'ben_Notes.zenthra']);
    expect(zenthraDocuments.read('ada')).toMatchObject({ success: true, filename: 'Lesson 2' });
    zenthraDocuments.delete('ada');
    expect(zenthraDocuments.read('ada')).toEqual({ success: false, message: 'Dorideruzu file does not exist' });
    expect(textOf(zenthraDocuments.read('ben'))).toBe('his');
  });

  test('if an interrupted save has left several documents, the newest is read', () => {
    mkdirSync(folder());
    for (const [name, year] of [
      ['b', 2020],
      ['a', 2024],
      ['c', 2022],
    ] as const) {
      const file = join(folder(), `ada_${name}.zenthra`);
      writeFileSync(file, name);
      utimesSync(file, new Date(`${year}-01-01`), new Date(`${year}-01-01`));
    }
    expect(textOf(zenthraDocuments.read('ada'))).toBe('a');
  });

  test('characters that Windows doesn’t allow in file names are replaced', () => {
    const here = process.platform;
    onTestFinished(() => void Object.defineProperty(process, 'platform', { value: here }));
    Object.defineProperty(process, 'platform', { value: 'win32' });
    expect(zenthraDocuments.save('ada', 'Why? 1:2 <b> "c" *|', bytes('x'))).toEqual({ success: true });
    expect(readdirSync(folder())).toContain('ada_Why_ 1_2 _b_ _c_ __.zenthra');
    expect(zenthraDocuments.read('ada')).toMatchObject({ success: true, filename: 'Why_ 1_2 _b_ _c_ __' });
  });

  test.each(['../../settings', 'a\\b', '..', 'a\0'])('a document can’t be saved outside its folder: %j', (name) => {
    expect(zenthraDocuments.save('ada', name, bytes('x'))).toMatchObject({ success: false });
    expect(readdirSync(shell().application.folder('user-data'))).not.toContain('Zenthra');
  });
});

describe('before a whiteboard closes', () => {
  const open = () => shell().windows.create({ show: false }).page;

  test('a page that is saving gets all the time it needs, and another page can’t answer for it', async () => {
    const [page, other] = [open(), open()];
    const handshake = new SaveHandshake();
    const run = handshake.run(page, () => handshake.acknowledge(page));
    handshake.allow(other, true);
    await new Promise((resolve) => setTimeout(resolve, 700));
    expect(handshake.isSaving).toBe(true);
    handshake.allow(page, true);
    expect(handshake.isSaving).toBe(false);
    await run;
  });

  test('a busy page has some seconds to respond', async () => {
    const page = open();
    let hasTime = () => {};
    vi.spyOn(page, 'run').mockReturnValue(new Promise((resolve) => (hasTime = () => resolve(true))));
    const handshake = new SaveHandshake();
    const ended = vi.fn();
    const run = handshake.run(page, () => {}).then(ended);
    await new Promise((resolve) => setTimeout(resolve, 900));
    expect([ended.mock.calls.length, handshake.isSaving]).toEqual([0, true]);
    hasTime();
    await new Promise((resolve) => setTimeout(resolve, 50));
    handshake.acknowledge(page);
    await new Promise((resolve) => setTimeout(resolve, 700));
    expect(ended).not.toHaveBeenCalled();
    handshake.allow(page, true);
    await run;
  });

  test('an unresponsive or closed page doesn’t block closing', async () => {
    const handshake = new SaveHandshake();
    await handshake.run(open(), () => {});
    const page = open();
    const run = handshake.run(page, () => handshake.acknowledge(page));
    page.destroy();
    await run;
  });
});
