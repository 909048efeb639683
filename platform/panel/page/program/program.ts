import type { MicroAppName } from '#common';
import { panelEvents } from '#platform/panel/plugins';
import type { AccountService } from './accounts.ts';
import { answerCall } from './answers.ts';
import type { VoiceAssistant } from './assistant.ts';
import { FloatingWindows, type WindowId } from './floating-windows.ts';
import { appOrigin, Player } from './player.ts';
import { spinnerAnswers } from './spinner.ts';
import { timerAnswers } from './timer.ts';
import { WebViewLink } from './web-view-link.ts';

/** The panel's program around one app: its windows, and the plugins that their pages call. */
export class Program {
  readonly app: MicroAppName;
  readonly windows: FloatingWindows;
  readonly player: Player;
  readonly #links = new Map<WindowId, WebViewLink>();
  readonly #answers: Parameters<typeof answerCall>[0];

  constructor(app: MicroAppName, accounts: AccountService, assistant: VoiceAssistant) {
    this.app = app;
    this.windows = new FloatingWindows(app);
    this.player = new Player(app);
    const answers = app === 'Spinner' ? spinnerAnswers : timerAnswers;
    this.#answers = answers(this.windows, this.player, accounts, assistant, () => this.end());
    this.windows.on('event', (id, event, record) => this.#links.get(id)?.tellEvent('FloatWindowHelper', event, record));
    this.windows.on('closed', (id) => {
      assistant.forget(app, id);
      this.player.stop(id);
    });
    accounts.on('signIn', () => {
      for (const link of this.#links.values()) link.tellEvent('IdentityAPI', panelEvents.signIn, {});
    });
    accounts.on('signOut', () => {
      for (const link of this.#links.values()) link.tell({ tell: 'run', name: 'chromeosLogout' });
      // The pages have a moment to tidy up.
      setTimeout(() => this.end(), 200);
    });
  }

  /** As a touch on the app's icon does: the app opens, or its last window comes to the front. */
  start(): void {
    const last = this.windows.mainWindows.at(-1);
    if (!last) this.windows.open('1');
    else {
      this.windows.change(last.id, () => ({ isMinimized: false }));
      this.windows.toFront(last.id);
    }
  }

  end(): void {
    for (const { id } of this.windows.mainWindows) this.windows.close(id);
  }

  /** Connects the page in a window's frame until the frame goes. */
  connect(id: WindowId, frame: HTMLIFrameElement): () => void {
    const link = new WebViewLink(frame, appOrigin(this.app), { call: (said) => answerCall(this.#answers, said, id) });
    this.#links.set(id, link);
    return () => {
      link.close();
      if (this.#links.get(id) === link) this.#links.delete(id);
    };
  }

  /** As the voice assistant does. */
  raise(id: WindowId, name: string): void {
    this.#links.get(id)?.tell({ tell: 'raise', name });
  }
}
