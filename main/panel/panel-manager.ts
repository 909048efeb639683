import { IpcChannel, receive } from '#bridge';
import { Emitter, type Remover } from '#common';
import type { UsbBus, UsbDevice } from '#platform/panel';
import { HidDeviceConnection } from './hid-device-connection.ts';
import { type HidReport, HidUsage, hidReport } from './hid-reports.ts';
import { findPanel, hasButtons, type PanelDevice } from './panel-devices.ts';

type PanelEvents = {
  deviceConnected: [panel: PanelDevice];
  /** With the newest of those that are still there. */
  deviceDisconnected: [panel: PanelDevice, newest: PanelDevice | undefined];
  /** Whether there is a panel whose settings can be opened from here. */
  broadcast_status: [isConnected: boolean];
  hid_report: [report: HidReport];
  message: [text: string];
};

const FIRST_SCAN_DELAY = 500;

/** Finds the classroom panels among the computer's USB devices, and keeps the line to each that has buttons. */
export class PanelDeviceManager extends Emitter<PanelEvents> {
  readonly #bus: UsbBus;
  readonly #connections = new Map<string, HidDeviceConnection>();
  #panels: readonly PanelDevice[] = [];
  #firstScan: ReturnType<typeof setTimeout> | undefined;
  #stopListening: Remover = () => {};

  constructor(bus: UsbBus) {
    super();
    this.#bus = bus;
    receive(IpcChannel.TOGGLE_PANEL_SETTINGS, () => this.togglePanelSettings());
  }

  /** Looks for panels a little later: the first window comes first. */
  initialize(): void {
    this.#firstScan = setTimeout(() => {
      for (const device of this.#bus.devices()) this.#attach(device);
      const removers = [
        this.#bus.on('attach', (device) => this.#attach(device)),
        this.#bus.on('detach', (device) => this.#detach(device)),
      ];
      this.#stopListening = () => {
        for (const remove of removers) remove();
      };
    }, FIRST_SCAN_DELAY);
  }

  broadcastStatus(): void {
    this.emit('broadcast_status', this.#connections.size > 0);
  }

  togglePanelSettings(): void {
    if (this.#connections.size === 0) console.log('No device to show panel settings');
    for (const connection of this.#connections.values()) connection.writeData(hidReport(HidUsage.TogglePanelSettings));
  }

  release(): void {
    clearTimeout(this.#firstScan);
    this.#stopListening();
    const connections = [...this.#connections.values()];
    // Nobody needs to hear of it any more.
    this.#connections.clear();
    for (const connection of connections) connection.release();
  }

  #attach(device: UsbDevice): void {
    const panel = findPanel(device);
    if (!panel) return;
    this.#panels = [...this.#panels, panel];
    this.emit('deviceConnected', panel);
    const key = keyOf(panel);
    if (!hasButtons(panel) || this.#connections.has(key)) return;
    const connection = new HidDeviceConnection(this.#bus, panel);
    this.#connections.set(key, connection);
    const name = `HID device(vendorId: ${panel.vendorId}, pid: ${panel.productId})`;
    connection.on('report', (report) => {
      this.emit('message', `${name}, report: ${JSON.stringify(report)}`);
      this.emit('hid_report', report);
    });
    connection.on('message', (text) => this.emit('message', `${name}, message: ${text}`));
    connection.on('status', (status) => {
      this.emit('message', `${name}, status: ${status}`);
      if (status === 'disconnected') this.#forget(key, connection);
    });
    connection.connectDevice();
    this.broadcastStatus();
  }

  #detach(device: UsbDevice): void {
    const panel = findPanel(device);
    if (!panel || !this.#panels.includes(panel)) return;
    this.#panels = this.#panels.toSpliced(this.#panels.indexOf(panel), 1);
    this.emit('deviceDisconnected', panel, this.#panels.at(-1));
    // With two of a kind the line leads to the one that stays, or finds it by itself.
    if (this.#panels.includes(panel)) return;
    // Its status says so, and it is forgotten.
    this.#connections.get(keyOf(panel))?.release();
  }

  #forget(key: string, connection: HidDeviceConnection): void {
    if (this.#connections.get(key) !== connection) return;
    this.#connections.delete(key);
    this.broadcastStatus();
  }
}

function keyOf({ vendorId, productId }: UsbDevice): string {
  return `${vendorId}-${productId}`;
}
