import { Emitter } from '#common';
import type { HidDevice, HidInterface, UsbBus, UsbDevice } from './index.ts';

/** Ids of a panel with buttons. */
const panel: UsbDevice = { vendorId: 0x2f5e, productId: 0x4001 };
const panelInterface: HidInterface = { ...panel, path: 'simulated-panel', usagePage: 0xffb0, usage: 0x0f };

const REPORT_ID = 4;
const buttons = { orrin: 32, 'multi-function': 38 } as const;
export type PanelButton = keyof typeof buttons;

type BusEvents = { attach: [device: UsbDevice]; detach: [device: UsbDevice] };
type DeviceEvents = { data: [report: Uint8Array]; error: [error: Error] };

/** A simulated classroom panel, which a user plugs in on the screen. It sends the same bytes as a real one. */
export class SimulatedPanel extends Emitter<BusEvents> implements UsbBus {
  /** All reports that the suite has written to the panel, the newest last. */
  readonly received: number[][] = [];
  #isAttached = false;
  #opened: Emitter<DeviceEvents> | undefined;

  get isAttached(): boolean {
    return this.#isAttached;
  }

  devices(): readonly UsbDevice[] {
    return this.#isAttached ? [panel] : [];
  }

  hidInterfaces(): readonly HidInterface[] {
    return this.#isAttached ? [panelInterface] : [];
  }

  open(path: string): HidDevice {
    if (!this.#isAttached || path !== panelInterface.path) throw new Error(`There is no device ${path}`);
    const device = new Emitter<DeviceEvents>();
    this.#opened = device;
    const isOpen = () => this.#opened === device;
    return {
      on: (name, listener) => device.on(name, listener),
      once: (name, listener) => device.once(name, listener),
      off: (name, listener) => device.off(name, listener),
      write: (report) => {
        if (!isOpen()) throw new Error('The device is gone');
        this.received.push([...report]);
        return report.length;
      },
      close: () => {
        if (isOpen()) this.#opened = undefined;
      },
    };
  }

  attach(): void {
    if (this.#isAttached) return;
    this.#isAttached = true;
    this.emit('attach', panel);
  }

  detach(): void {
    if (!this.#isAttached) return;
    this.#isAttached = false;
    this.breakConnection();
    this.emit('detach', panel);
  }

  /** Simulates a loose cable: the device must be opened again. */
  breakConnection(): void {
    const device = this.#opened;
    this.#opened = undefined;
    device?.emit('error', new Error('The device does not answer'));
  }

  press(button: PanelButton): void {
    for (const pressed of [1, 0]) {
      this.#opened?.emit('data', Uint8Array.from([REPORT_ID, 4, buttons[button], pressed]));
    }
  }
}
