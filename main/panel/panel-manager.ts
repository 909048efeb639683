import { IpcChannel, receive } from '#bridge';
import { Emitter, type Remover } from '#common';
import type { UsbBus, UsbDevice } from '#platform/panel';
import { HidDeviceConnection } from './hid-device-connection.ts';
import { type HidReport, HidUsage, hidReport } from './hid-reports.ts';
import { findPanel, hasButtons, type PanelDevice } from './panel-devices.ts';

type PanelEvents = {
  deviceConnected: [panel: PanelDevice];
  /** `newest`: the panel that was attached last, among those that remain. */
  deviceDisconnected: [panel: PanelDevice, newest: PanelDevice | undefined];
  /** Whether a panel is connected whose settings can be opened from here. */
  broadcast_status: [isConnected: boolean];
  hid_report: [report: HidReport];
  message: [text: string];
};

const FIRST_SCAN_DELAY = 500;

/** Finds the classroom panels among the computer's USB devices, and keeps a connection to each that has buttons. */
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

  /** Looks for panels after a delay, so that the first window opens sooner. */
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
    // Clear the list first, so that the disconnections aren't reported any more.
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
    // Two panels of a kind share a connection, which is kept or finds the remaining panel by itself.
    if (this.#panels.includes(panel)) return;
    // This changes its status to "disconnected", which removes it from the list.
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
