import type { WindowOptions } from '#platform/shell';
import type { LogLine } from '#platform/shell/wire';
import type { DesktopState } from '../desktop/desktop-state.ts';
import type { VirtualView } from '../desktop/view.ts';
import type { Owner, VirtualWindow } from '../desktop/window.ts';

const maxLogLength = 300;

interface Tools {
  view: VirtualView;
  window: VirtualWindow;
  log: readonly LogLine[];
}

/** Opens a window with developer tools for a page: its log, and a field for running scripts in it. */
export class DeveloperTools {
  readonly #desktop: DesktopState;
  readonly #openWindow: (options: WindowOptions, owner: Owner) => VirtualWindow;
  #tools: readonly Tools[] = [];

  constructor(desktop: DesktopState, openWindow: (options: WindowOptions, owner: Owner) => VirtualWindow) {
    this.#desktop = desktop;
    this.#openWindow = openWindow;
  }

  isOpen(view: VirtualView): boolean {
    return this.#tools.some((tools) => tools.view === view);
  }

  open(view: VirtualView): void {
    const open = this.#tools.find((tools) => tools.view === view);
    if (open) {
      open.window.show();
      return;
    }
    const { x, y, width, height } = this.#desktop.displays.matching(view.window.bounds()).workArea;
    const size = { width: Math.min(680, width), height: Math.min(440, height) };
    const window = this.#openWindow(
      {
        title: `Developer Tools – ${view.title() || view.url().split(/[?#]/, 1)[0]}`,
        bounds: { x: x + width - size.width - 16, y: y + height - size.height - 16, ...size },
      },
      { owner: 'developer-tools', processId: this.#desktop.suiteProcessId, className: 'DeveloperTools' },
    );
    const tools: Tools = { view, window, log: [] };
    this.#tools = [...this.#tools, tools];
    const removers = [
      view.on('console', (level, text) => this.#add(tools, { level, text })),
      view.on('destroyed', () => window.destroy()),
    ];
    window.once('closed', () => {
      this.#tools = this.#tools.filter((other) => other !== tools);
      for (const remove of removers) remove();
    });
  }

  close(view: VirtualView): void {
    this.#tools.find((tools) => tools.view === view)?.window.destroy();
  }

  logOf(window: VirtualWindow): readonly LogLine[] {
    return this.#tools.find((tools) => tools.window === window)?.log ?? [];
  }

  run(window: VirtualWindow | undefined, script: string): void {
    const tools = this.#tools.find((candidate) => candidate.window === window);
    if (!tools || !script.trim()) return;
    this.#add(tools, { level: 'script', text: script });
    tools.view.run(script).then(
      (value) => this.#add(tools, { level: 'answer', text: JSON.stringify(value) ?? 'undefined' }),
      (error: Error) => this.#add(tools, { level: 'error', text: error.message }),
    );
  }

  #add(tools: Tools, line: LogLine): void {
    tools.log = [...tools.log, line].slice(-maxLogLength);
    if (!tools.window.destroyed) this.#desktop.changes.emit('window', tools.window);
  }
}
