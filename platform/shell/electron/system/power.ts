import { powerMonitor } from 'electron';
import { Emitter } from '#common';
import type { Power, PowerEvents } from '#platform/shell';

type SystemEvent = { preventDefault(): void };

export class SystemPower extends Emitter<PowerEvents> implements Power {
  #isShuttingDown = false;

  /** To be called once the application is ready. */
  listen(): void {
    powerMonitor.on('lock-screen', () => this.emit('lock-screen'));
    powerMonitor.on('unlock-screen', () => this.emit('unlock-screen'));
    powerMonitor.on('suspend', () => this.emit('suspend'));
    powerMonitor.on('resume', () => this.emit('resume'));
    powerMonitor.on('shutdown', (event?: SystemEvent) => this.shutDown(event));
  }

  /**
   * Called when the system shuts down. Delays that while the suite saves its data; it quits by itself afterwards.
   * Windows sends the event to each window.
   */
  shutDown(event?: SystemEvent): void {
    if (this.listenerCount('shutdown') > 0) event?.preventDefault();
    if (this.#isShuttingDown) return;
    this.#isShuttingDown = true;
    this.emit('shutdown');
  }
}
