import type { InstallBridge } from '#platform/shell';
import type { FromFrame, ToFrame, ViewName } from '#platform/shell/wire';
import { reportAddressAndTitle } from './address.ts';
import { reportColorScheme } from './color-scheme.ts';
import { watchDragRegions } from './drag.ts';
import { type Happening, Happenings } from './happenings.ts';
import { ChannelListeners, createHost } from './host.ts';
import { HoverFromAbove } from './hover.ts';
import { Link } from './link.ts';
import { messagesFrom } from './messages.ts';
import { catchOpening } from './opening.ts';
import { runScript } from './run.ts';

/** The document of a window's view: it gets a socket of its own, the bridge, and the words of the screen. */
export function startView(install: InstallBridge | undefined): void {
  const screen = window.parent;
  const name = takeName();
  if (!name) return;
  standAlone();

  const listeners = new ChannelListeners();
  const link = new Link(name.ticket, {
    event: ({ channel, args }) => listeners.tell(channel, args),
    keys: ({ keys }) => happenings.change({ keys }),
    tab: ({ step, shift }) => happenings.tab(step, shift),
    run: async ({ id, script }) => link.send({ type: 'ran', id, ...(await runScript(script)) }),
  });
  const tellScreen = (message: FromFrame) => screen.postMessage(message, '*');
  const state = { keys: name.keys, accelerators: [], watchPointer: false, inFront: false };
  const happenings = new Happenings(state, (happening) => {
    if (happening.tessaro === 'focus') happenings.change({ inFront: happening.focused });
    // A web page opens windows only for a person who has just done something there; the suite's pages may always ask.
    if (happening.tessaro === 'window-open' && !name.bridge && !navigator.userActivation.isActive) return;
    passOn(happening, tellScreen, link);
  });
  reportAddressAndTitle((message) => link.send(message));
  catchOpening(happenings.report);
  reportColorScheme((scheme) => tellScreen({ tessaro: 'color-scheme', scheme }));
  watchDragRegions(tellScreen);

  const hover = new HoverFromAbove();
  messagesFrom<ToFrame>(
    (source) => source === screen,
    (message) => {
      if (message.tessaro === 'moved') hover.move(message.at);
      if (message.tessaro === 'watch-pointer') happenings.change({ watchPointer: message.on });
      if (message.tessaro === 'accelerators') happenings.change({ accelerators: message.accelerators });
    },
  );
  tellScreen({ tessaro: 'started' });
  // Pages of an application have no menu of a browser. With Shift it still comes, for whoever looks into a page.
  if (name.bridge) window.addEventListener('contextmenu', (event) => !event.shiftKey && event.preventDefault());
  install?.(createHost(name, link, listeners));
}

/** The screen hears what concerns all windows, the main process what concerns this one. */
function passOn(happening: Happening, tellScreen: (message: FromFrame) => void, link: Link): void {
  const { tessaro } = happening;
  if (tessaro === 'pointer' || tessaro === 'press') tellScreen(happening);
  if (tessaro === 'leave-page' || tessaro === 'accelerator') tellScreen(happening);
  if (tessaro === 'press') link.send({ type: 'press' });
  if (tessaro === 'focus') {
    if (happening.focused) tellScreen({ tessaro: 'focused' });
    link.send({ type: 'focus', focused: happening.focused });
  }
  if (tessaro === 'key') link.send({ type: 'key', input: happening.input });
  if (tessaro === 'window-open') link.send({ type: 'window-open', url: happening.url, name: happening.name });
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

/** To itself a window's page is the top page: code that looks for a host in its parent must not find the screen. */
function standAlone(): void {
  Object.defineProperty(window, 'parent', { value: window, configurable: true, enumerable: true, writable: true });
}
