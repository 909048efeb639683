import { Emitter } from '#common';
import type { Power, PowerEvents } from '#platform/shell';

export class VirtualPower extends Emitter<PowerEvents> implements Power {
  locked = false;

  tell(event: keyof PowerEvents): void {
    if (event === 'lock-screen') this.locked = true;
    if (event === 'unlock-screen') this.locked = false;
    this.emit(event);
  }
}
