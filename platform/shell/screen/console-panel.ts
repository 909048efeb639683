import type { LogLine } from '#platform/shell/wire';
import { element } from './element.ts';

/** The developer tools of one page: its log, and a field for scripts. */
export class ConsolePanel {
  readonly #lines = element('div', { className: 'lines', role: 'log' });
  readonly #script = element('input', { className: 'script-field', ariaLabel: 'Script', spellcheck: false });
  readonly element: HTMLElement;
  #drawn: readonly LogLine[] = [];
  /** Which earlier script the arrow keys have recalled; 0 is the one being typed. */
  #recalled = 0;

  constructor(run: (script: string) => void) {
    this.#script.placeholder = 'Run a script in the page';
    const form = element('form', {}, element('span', { ariaHidden: 'true' }, '›'), this.#script);
    form.addEventListener('submit', (event) => {
      event.preventDefault();
      run(this.#script.value);
      this.#script.value = '';
      this.#recalled = 0;
    });
    this.#script.addEventListener('keydown', (event) => {
      if (event.key !== 'ArrowUp' && event.key !== 'ArrowDown') return;
      event.preventDefault();
      this.#recall(event.key === 'ArrowUp' ? 1 : -1);
    });
    this.element = element('div', { className: 'console' }, this.#lines, form);
  }

  draw(log: readonly LogLine[]): void {
    if (log.length === this.#drawn.length && log.at(-1)?.text === this.#drawn.at(-1)?.text) return;
    this.#drawn = log;
    const atEnd = this.#lines.scrollHeight - this.#lines.scrollTop - this.#lines.clientHeight < 8;
    this.#lines.replaceChildren(...log.map(({ level, text }) => element('p', { className: level, dir: 'auto' }, text)));
    if (atEnd) this.#lines.scrollTop = this.#lines.scrollHeight;
  }

  #recall(step: 1 | -1): void {
    const scripts = this.#drawn.filter(({ level }) => level === 'script');
    this.#recalled = Math.min(scripts.length, Math.max(0, this.#recalled + step));
    this.#script.value = this.#recalled === 0 ? '' : (scripts.at(-this.#recalled)?.text ?? '');
  }
}
