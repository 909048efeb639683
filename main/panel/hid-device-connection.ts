import { Emitter, type Remover } from '#common';
import type { HidDevice, UsbBus, UsbDevice } from '#platform/panel';
import { shell } from '#platform/shell';
import { doubleWindowsReport, type HidReport, HidUsage, hidReport, parseHidReport } from './hid-reports.ts';

export type HidDeviceStatus = 'disconnected' | 'connecting' | 'connected';

type ConnectionEvents = { report: [report: HidReport]; status: [status: HidDeviceStatus]; message: [text: string] };

const FIRST_OPEN_DELAY = 300;
const RECONNECT_DELAY = 1000;
const MAX_RECONNECTS = 5;
const KEEP_ALIVE_INTERVAL = 5000;

const USAGE_PAGE = 0xffb0;
const USAGE = 0x0f;

/** Connects to the USB bezel of one panel, and reconnects after errors. */
export class HidDeviceConnection extends Emitter<ConnectionEvents> {
  readonly #bus: UsbBus;
  readonly #ids: UsbDevice;
  #status: HidDeviceStatus = 'disconnected';
  #device: HidDevice | undefined;
  #removers: readonly Remover[] = [];
  #reconnects = 0;
  #openTimer: ReturnType<typeof setTimeout> | undefined;
  #keepAlive: ReturnType<typeof setInterval> | undefined;

  constructor(bus: UsbBus, { vendorId, productId }: UsbDevice) {
    super();
    this.#bus = bus;
    this.#ids = { vendorId, productId };
  }

  get status(): HidDeviceStatus {
    return this.#status;
  }

  connectDevice(): void {
    this.#setStatus('connecting');
    this.#openTimer = setTimeout(() => this.#open(), FIRST_OPEN_DELAY);
  }

  /** Sends a report. Returns whether the panel has received it. */
  writeData(report: Uint8Array): boolean {
    if (this.#status !== 'connected' || !this.#device) return false;
    try {
      return this.#device.write(report) >= report.length;
    } catch (error) {
      this.#reconnect(error as Error);
      return false;
    }
  }

  release(): void {
    clearTimeout(this.#openTimer);
    this.#openTimer = undefined;
    this.#close();
    this.#setStatus('disconnected');
  }

  #open(): void {
    this.#openTimer = undefined;
    this.#close();
    try {
      const candidates = this.#bus
        .hidInterfaces()
        .filter(({ vendorId, productId }) => vendorId === this.#ids.vendorId && productId === this.#ids.productId);
      const found = candidates.find(({ usagePage, usage }) => usagePage === USAGE_PAGE && usage === USAGE);
      if (!found) {
        const expected = 'expected usagePage=0xffb0, usage=0x0f';
        const seen = JSON.stringify(candidates.map(({ path, usagePage, usage }) => ({ path, usagePage, usage })));
        throw new Error(`Stellivo HID interface not found (${expected}). Enumerated candidates: ${seen}`);
      }
      this.emit('message', `try to open Stellivo HID with path=${found.path}`);
      const device = this.#bus.open(found.path);
      this.#device = device;
      this.#removers = [
        device.on('data', (bytes) => this.emit('report', parseHidReport(bytes))),
        device.on('error', (error) => this.#reconnect(error)),
      ];
      this.#setStatus('connected');
    } catch (error) {
      this.#reconnect(error as Error);
    }
  }

  /**
   * Reconnects after a while, with a maximum number of attempts. A panel that is plugged in again gets a new
   * connection.
   */
  #reconnect({ message }: Error): void {
    if (this.#openTimer !== undefined) return;
    this.#close();
    if (this.#reconnects === MAX_RECONNECTS) {
      this.emit('message', `Max reconnect attempts reached, give up reconnect, just emit the error. ${message}`);
      this.#setStatus('disconnected');
      return;
    }
    this.#reconnects += 1;
    const attempt = `${this.#reconnects} of ${MAX_RECONNECTS}`;
    this.emit('message', `after ${RECONNECT_DELAY} ms, will try reconnect ${attempt}, current error: ${message}`);
    this.#openTimer = setTimeout(() => this.#open(), RECONNECT_DELAY);
    this.#setStatus('connecting');
  }

  #close(): void {
    for (const remove of this.#removers) remove();
    this.#removers = [];
    const device = this.#device;
    this.#device = undefined;
    device?.close();
  }

  #setStatus(status: HidDeviceStatus): void {
    if (status === this.#status) return;
    this.#status = status;
    clearInterval(this.#keepAlive);
    if (status === 'connected') {
      this.#reconnects = 0;
      const sayAlive = () => this.writeData(hidReport(HidUsage.KeepAlive));
      this.#keepAlive = setInterval(sayAlive, KEEP_ALIVE_INTERVAL);
      sayAlive();
      this.writeData(doubleWindowsReport(shell().platform));
    }
    this.emit('status', status);
  }
}
