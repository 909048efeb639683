import type { InstallBridge } from '#platform/shell';
import type { FromFrame, ToFrame, ViewName } from '#platform/shell/wire';
import { reportAddressAndTitle } from './address.ts';
import { reportColorScheme } from './color-scheme.ts';
import { watchDragRegions } from './drag-regions.ts';
import { ForwardedPointer } from './forwarded-pointer.ts';
import { ChannelListeners, createHost } from './host.ts';
import { MainSocket } from './main-socket.ts';
import { type PageEvent, PageObserver } from './page-observer.ts';
import { runScript } from './run-script.ts';
import { messagesFrom } from './window-messages.ts';
import { interceptWindowOpen } from './window-open.ts';

/**
 * Starts the runtime in the document of a window's view: connects its socket, its bridge and its messages to the
 * screen.
 */
export function startView(install: InstallBridge | undefined): void {
  const screen = window.parent;
  const name = takeName();
  if (!name) return;
  standAlone();

  const listeners = new ChannelListeners();
  const link = new MainSocket(name.ticket, {
    event: ({ channel, args }) => listeners.tell(channel, args),
    keys: ({ keys }) => observer.change({ keys }),
    tab: ({ step, shift }) => observer.tab(step, shift),
    run: async ({ id, script }) => link.send({ type: 'ran', id, ...(await runScript(script)) }),
  });
  const tellScreen = (message: FromFrame) => screen.postMessage(message, '*');
  const state = { keys: name.keys, accelerators: [], watchPointer: false, inFront: false, covered: [] };
  const observer = new PageObserver(state, (pageEvent) => {
    if (pageEvent.tessaro === 'focus') observer.change({ inFront: pageEvent.focused });
    // A web page may open windows only right after a user action. The suite's own pages may always do it.
    if (pageEvent.tessaro === 'window-open' && !name.bridge && !navigator.userActivation.isActive) return;
    passOn(pageEvent, tellScreen, link);
  });
  reportAddressAndTitle((message) => link.send(message));
  interceptWindowOpen(observer.report);
  reportColorScheme((scheme) => tellScreen({ tessaro: 'color-scheme', scheme }));
  watchDragRegions(tellScreen);

  const hover = new ForwardedPointer();
  messagesFrom<ToFrame>(
    (source) => source === screen,
    (message) => {
      if (message.tessaro === 'moved') hover.move(message.at);
      if (message.tessaro === 'covered') observer.change({ covered: message.by });
      if (message.tessaro === 'watch-pointer') observer.change({ watchPointer: message.on });
      if (message.tessaro === 'accelerators') observer.change({ accelerators: message.accelerators });
    },
  );
  tellScreen({ tessaro: 'started' });
  // The suite's pages don't show the browser's context menu, except with Shift, for developers.
  if (name.bridge) window.addEventListener('contextmenu', (event) => !event.shiftKey && event.preventDefault());
  install?.(createHost(name, link, listeners));
}

/** Sends an event to the screen if it concerns all windows, and to the main process if it concerns this one. */
function passOn(pageEvent: PageEvent, tellScreen: (message: FromFrame) => void, link: MainSocket): void {
  const { tessaro } = pageEvent;
  if (tessaro === 'pointer' || tessaro === 'press') tellScreen(pageEvent);
  if (tessaro === 'leave-page' || tessaro === 'accelerator') tellScreen(pageEvent);
  if (tessaro === 'press') link.send({ type: 'press', at: Date.now() });
  if (tessaro === 'focus') {
    if (pageEvent.focused) tellScreen({ tessaro: 'focused' });
    link.send({ type: 'focus', focused: pageEvent.focused });
  }
  if (tessaro === 'key') link.send({ type: 'key', input: pageEvent.input });
  if (tessaro === 'window-open') link.send({ type: 'window-open', url: pageEvent.url, name: pageEvent.name });
}

/** Reads the frame's name and hides it. It stays on the frame, because the next document of this view needs it too. */
function takeName(): ViewName | undefined {
  if (!window.name.startsWith('{"tessaro":"view"')) return undefined;
  const name = JSON.parse(window.name) as ViewName;
  let own = '';
  const set = (value: unknown) => {
    own = String(value);
  };
  Object.defineProperty(window, 'name', { get: () => own, set, configurable: true, enumerable: true });
  return name;
}

/** Makes the page appear as the top page: code that looks for a host in its parent must not find the screen. */
function standAlone(): void {
  Object.defineProperty(window, 'parent', { value: window, configurable: true, enumerable: true, writable: true });
}
