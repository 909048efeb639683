import { powerMonitor } from 'electron';
import { Emitter } from '#common';
import type { Power, PowerEvents } from '#platform/shell';

export class SystemPower extends Emitter<PowerEvents> implements Power {
  #isShuttingDown = false;

  /** Once the application is ready. */
  listen(): void {
    powerMonitor.on('lock-screen', () => this.emit('lock-screen'));
    powerMonitor.on('unlock-screen', () => this.emit('unlock-screen'));
    powerMonitor.on('suspend', () => this.emit('suspend'));
    powerMonitor.on('resume', () => this.emit('resume'));
    powerMonitor.on('shutdown', () => this.shutDown());
  }

  /** Windows tells only the windows, and each of them; a shutdown that somebody calls off may come again. */
  shutDown(): void {
    if (this.#isShuttingDown) return;
    this.#isShuttingDown = true;
    this.emit('shutdown');
  }
}
