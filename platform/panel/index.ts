/** The USB devices of the computer and their HID interfaces, as far as classroom panels need them. */
import type { Source } from '#common';

export * from './simulated-panel.ts';

export interface UsbDevice {
  vendorId: number;
  productId: number;
}

export interface HidInterface extends UsbDevice {
  path: string;
  usagePage: number;
  usage: number;
}

export interface HidDevice extends Source<{ data: [report: Uint8Array]; error: [error: Error] }> {
  /** Returns how many bytes were written. Throws when the device is gone. */
  write(report: Uint8Array): number;
  close(): void;
}

export interface UsbBus extends Source<{ attach: [device: UsbDevice]; detach: [device: UsbDevice] }> {
  devices(): readonly UsbDevice[];
  hidInterfaces(): readonly HidInterface[];
  /** Throws when the interface doesn't exist any more. */
  open(path: string): HidDevice;
}
