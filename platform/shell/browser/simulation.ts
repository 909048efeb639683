import type { Application, DesktopWindow, MediaKind, View } from '#platform/shell';
import { decode, encode, type FromPage, type FromScreen, type ToPage } from '#platform/shell/wire';
import type { DeskApplication } from './application.ts';
import type { Desk } from './desk/desk.ts';
import type { DeskView, PageLink } from './desk/view.ts';
import type { Person } from './person.ts';
import type { OtherApplications, OtherWindow } from './system/other-applications.ts';

/** What happens around the suite, for tests and for the screen's own menu: all of it goes the road that the screen goes. */
export interface Simulation {
  /** What a person does at the screen. */
  person(action: FromScreen): void;
  /** Opens a window of another application, which takes the foreground. */
  openOther(window: OtherWindow): DesktopWindow;
  closeOther(handle: number): void;
  online(online: boolean): void;
  systemDark(dark: boolean): void;
  mediaAccess(kind: MediaKind, access: ReturnType<Application['mediaAccess']>): void;
  /** Where nothing draws the desktop, a page that loads by itself and speaks as the test tells it to. */
  page(view: View): PlayedPage;
}

export interface PlayedPage {
  /** Every event that the main process has sent, the oldest first. */
  readonly heard: readonly { channel: string; args: readonly unknown[] }[];
  send(channel: string, ...args: readonly unknown[]): void;
  call(channel: string, ...args: readonly unknown[]): Promise<unknown>;
  /** Anything else that a page reports: a key, a press, a wish for a window. */
  report(message: FromPage): void;
}

export class DeskSimulation implements Simulation {
  readonly #desk: Desk;
  readonly #application: DeskApplication;
  readonly #person: Person;
  readonly #others: OtherApplications;
  readonly #pages = new WeakMap<View, TestPage>();

  constructor(desk: Desk, application: DeskApplication, person: Person, others: OtherApplications) {
    this.#desk = desk;
    this.#application = application;
    this.#person = person;
    this.#others = others;
  }

  person(action: FromScreen): void {
    this.#person.do(action);
  }

  openOther(window: OtherWindow): DesktopWindow {
    return this.#desk.describe(this.#others.open(window).handle)!;
  }

  closeOther(handle: number): void {
    const window = this.#desk.byHandle(handle);
    if (window?.owner === 'other') window.destroy();
  }

  online(online: boolean): void {
    this.#application.setOnline(online);
  }

  systemDark(dark: boolean): void {
    this.#application.setSystemDark(dark);
  }

  mediaAccess(kind: MediaKind, access: ReturnType<Application['mediaAccess']>): void {
    this.#application.setMediaAccess(kind, access);
  }

  page(view: View): PlayedPage {
    const page = this.#pages.get(view) ?? new TestPage(view as DeskView);
    this.#pages.set(view, page);
    return page;
  }

  /** Makes a view's documents load although nothing draws them. */
  play(view: DeskView): void {
    const page = this.page(view) as TestPage;
    view.on('load-started', (url) => void Promise.resolve().then(() => page.load(url)));
  }
}

class TestPage implements PlayedPage {
  readonly heard: { channel: string; args: readonly unknown[] }[] = [];
  readonly #view: DeskView;
  #link: PageLink | undefined;
  readonly #calls = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
  #lastCall = 0;

  constructor(view: DeskView) {
    this.#view = view;
  }

  load(url: string): void {
    if (this.#view.destroyed || !this.#view.isLoading()) return;
    this.#link = {
      origin: url.startsWith('file:') ? 'file:' : new URL(url).origin,
      // Through the same letters as a real page, so that a test sees what survives.
      send: (message) => this.#hear(decode(encode(message))),
      close: () => {},
    };
    this.#view.connect(this.#link);
    this.report({ type: 'started', url, title: '' });
    this.report({ type: 'loaded', url, title: '' });
  }

  send(channel: string, ...args: readonly unknown[]): void {
    this.report({ type: 'send', channel, args });
  }

  call(channel: string, ...args: readonly unknown[]): Promise<unknown> {
    this.#lastCall += 1;
    const call = this.#lastCall;
    return new Promise((resolve, reject) => {
      this.#calls.set(call, { resolve, reject });
      this.report({ type: 'call', call, channel, args });
    });
  }

  report(message: FromPage): void {
    if (this.#link) this.#view.receive(decode(encode(message)), this.#link);
  }

  #hear(message: ToPage): void {
    if (message.type === 'event') this.heard.push({ channel: message.channel, args: message.args });
    if (message.type === 'answer') this.#calls.get(message.call)?.resolve(message.value);
    if (message.type === 'refusal') {
      this.#calls.get(message.call)?.reject(Object.assign(new Error(message.message), { name: message.name }));
    }
  }
}
