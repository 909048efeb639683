import type { Application, DesktopWindow, MediaKind, View } from '#platform/shell';
import {
  type Answer,
  decode,
  encode,
  type FromPage,
  type FromScreen,
  type Question,
  type QuestionName,
  type ToPage,
} from '#platform/shell/wire';
import type { SuiteApplication } from './application.ts';
import type { DesktopState } from './desktop/desktop-state.ts';
import type { PageConnection, VirtualView } from './desktop/view.ts';
import type { OtherApplications, OtherWindow } from './system/other-applications.ts';
import type { ScreenQuestions } from './system/screen-questions.ts';
import type { UserInput } from './user-input.ts';

/**
 * Simulates what happens around the suite, for tests and for the screen's own menu. It uses the same code as real input
 * from the screen.
 */
export interface Simulation {
  /** An action of the user on the screen. */
  person(action: FromScreen): void;
  /** Opens a window of another application, which takes the foreground. */
  openOther(window: OtherWindow): DesktopWindow;
  closeOther(handle: number): void;
  online(online: boolean): void;
  systemDark(dark: boolean): void;
  mediaAccess(kind: MediaKind, access: ReturnType<Application['mediaAccess']>): void;
  /**
   * Sets the screen's replies for tests without a screen, for example the file to save to, or the picture of a display.
   */
  answer<Name extends QuestionName>(name: Name, answerer: (question: Question<Name>) => Answer<Name>): void;
  /**
   * Returns the simulated page of a view, for tests without a screen. It loads by itself, and sends what the test tells
   * it to.
   */
  page(view: View): SimulatedPage;
}

export interface SimulatedPage {
  /** Every event that the main process has sent, the oldest first. */
  readonly heard: readonly { channel: string; args: readonly unknown[] }[];
  send(channel: string, ...args: readonly unknown[]): void;
  call(channel: string, ...args: readonly unknown[]): Promise<unknown>;
  /** Sends any other report of a page: a key, a press, a request for a window. */
  report(message: FromPage): void;
}

export class ShellSimulation implements Simulation {
  readonly #desktop: DesktopState;
  readonly #application: SuiteApplication;
  readonly #userInput: UserInput;
  readonly #others: OtherApplications;
  readonly #questions: ScreenQuestions;
  readonly #answerers = new Map<QuestionName, (question: never) => unknown>();
  readonly #pages = new WeakMap<View, TestPage>();

  constructor(
    desktop: DesktopState,
    application: SuiteApplication,
    userInput: UserInput,
    others: OtherApplications,
    questions: ScreenQuestions,
  ) {
    this.#desktop = desktop;
    this.#application = application;
    this.#userInput = userInput;
    this.#others = others;
    this.#questions = questions;
  }

  person(action: FromScreen): void {
    this.#userInput.handle(action);
  }

  openOther(window: OtherWindow): DesktopWindow {
    return this.#desktop.describe(this.#others.open(window).handle)!;
  }

  closeOther(handle: number): void {
    const window = this.#desktop.byHandle(handle);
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

  answer<Name extends QuestionName>(name: Name, answerer: (question: Question<Name>) => Answer<Name>): void {
    this.#answerers.set(name, answerer as (question: never) => unknown);
    this.#questions.send ??= ({ id, name: asked, question }) => {
      const reply = this.#answerers.get(asked);
      // Asynchronously, like a real screen.
      queueMicrotask(() => {
        if (reply) this.#questions.receive({ type: 'answer', id, value: reply(question as never) });
        else this.#questions.receive({ type: 'refusal', id, reason: `Nobody answers "${asked}"` });
      });
    };
  }

  page(view: View): SimulatedPage {
    const page = this.#pages.get(view) ?? new TestPage(view as VirtualView);
    this.#pages.set(view, page);
    return page;
  }

  /** Simulates the loading of a view's documents when there is no screen. */
  play(view: VirtualView): void {
    const page = this.page(view) as TestPage;
    view.on('load-started', (url) => void Promise.resolve().then(() => page.load(url)));
  }
}

class TestPage implements SimulatedPage {
  readonly heard: { channel: string; args: readonly unknown[] }[] = [];
  readonly #view: VirtualView;
  #link: PageConnection | undefined;
  readonly #calls = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
  #lastCall = 0;

  constructor(view: VirtualView) {
    this.#view = view;
  }

  load(url: string): void {
    if (this.#view.destroyed || !this.#view.isLoading()) return;
    this.#link = {
      origin: url.startsWith('file:') ? 'file:' : new URL(url).origin,
      // Encoded and decoded as for a real page, so that a test sees what survives that.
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
