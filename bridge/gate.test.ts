import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { answer, gatedIpc, IpcChannel, type PageKind, receive, WidgetIpcChannel } from '#bridge';
import { installShell } from '#platform/shell';
import { type BrowserShell, createTestShell } from '#platform/shell/browser';

const origin = 'https://pages.example';
let desktop: BrowserShell;

beforeEach(() => {
  desktop = createTestShell();
  installShell(desktop);
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => void vi.restoreAllMocks());

async function openPage(kind: PageKind) {
  const { page } = desktop.windows.create({ page: { rights: { kind, origins: [origin] } } });
  await page.load(`${origin}/`);
  return desktop.simulate.page(page);
}

test('only pages of the permitted kinds can send and call on a channel', async () => {
  const heard: unknown[] = [];
  const hear = ({ kind }: { kind: string | undefined }, ...args: unknown[]) => void heard.push([kind, ...args]);
  receive(IpcChannel.OPEN_EXTERNAL_LINK, hear);
  gatedIpc.listen(WidgetIpcChannel.WIDGET_MESSAGE_TO_MAIN, hear);
  answer(IpcChannel.GET_ENVIRONMENT, () => 'dev');
  const [menu, engagement] = [await openPage('menu'), await openPage('engagement')];
  for (const page of [engagement, menu]) {
    page.send(IpcChannel.OPEN_EXTERNAL_LINK, 'main', 'https://a.example');
    page.send(WidgetIpcChannel.WIDGET_MESSAGE_TO_MAIN, 'hello');
  }
  expect(heard).toEqual([
    ['menu', 'main', 'https://a.example'],
    ['menu', 'hello'],
  ]);
  expect(await menu.call(IpcChannel.GET_ENVIRONMENT)).toBe('dev');
  await expect(engagement.call(IpcChannel.GET_ENVIRONMENT)).rejects.toThrow('may not call');
});

test('listening on an unknown channel throws an error', () => {
  expect(() => gatedIpc.listen('open-sesame', () => {})).toThrow('open-sesame');
});
