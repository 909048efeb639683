import type { Platform } from '#platform/shell';
import type { DrawnDesktop, DrawnWindow } from '#platform/shell/wire';
import { Dock } from './dock.ts';
import { element } from './element.ts';
import { MenuBar } from './menu-bar.ts';
import type { SystemBar, SystemBarHost } from './system-bar.ts';
import { Taskbar } from './taskbar.ts';

/** The taskbar, or the menu bar and the dock, drawn in one layer of the stack. */
export class SystemBars {
  readonly layer = element('div', { className: 'system-bars' });
  readonly #platform: Platform;
  readonly #systemBars: readonly SystemBar[];

  constructor(platform: Platform, host: SystemBarHost) {
    this.#platform = platform;
    this.#systemBars =
      platform === 'darwin'
        ? [new MenuBar(this.layer, host), new Dock(this.layer, host)]
        : [new Taskbar(this.layer, host)];
  }

  draw(desktop: DrawnDesktop, windows: readonly DrawnWindow[]): void {
    for (const bar of this.#systemBars) bar.draw(desktop, windows);
  }

  /** Whether a window covers the bars: in full screen, or if it stays on top, on macOS only at the highest level. */
  isCoveredBy({ traits, visible, minimized, fullScreen }: DrawnWindow): boolean {
    const onTop = this.#platform === 'darwin' ? traits.level.name === 'screen-saver' : traits.level.name !== 'normal';
    return visible && !minimized && (fullScreen || onTop);
  }
}
