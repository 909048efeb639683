import type { Platform } from '#platform/shell';

export const HidUsage = {
  Reserved: 0,
  SetDoubleWindows: 12,
  OrrinButton: 32,
  TogglePanelSettings: 35,
  MultiFunctionButton: 38,
  KeepAlive: 39,
} as const;
export type HidUsage = (typeof HidUsage)[keyof typeof HidUsage];

const REPORT_ID = 4;

export interface HidReport {
  usage: HidUsage;
  /** Only for buttons. */
  pressed?: boolean;
}

/** The keyboard codes (modifier and key) with which each system shows all windows. */
const doubleWindowsKeys: Readonly<Record<Platform, readonly number[]>> = {
  win32: [8, 43],
  darwin: [1, 82],
  linux: [8, 0, 0, 81],
};

/** Parses a report. Anything that isn't a report of the panel becomes "Reserved", which is ignored. */
export function parseHidReport(bytes: Uint8Array): HidReport {
  const [id, count = 0, usage] = bytes;
  const isReport = bytes.length >= 3 && id === REPORT_ID && count <= bytes.length;
  const known = Object.values(HidUsage).find((value) => value === usage);
  if (!isReport || known === undefined) return { usage: HidUsage.Reserved };
  const isButton = known === HidUsage.OrrinButton || known === HidUsage.MultiFunctionButton;
  return { usage: known, ...(isButton && { pressed: count >= 4 && bytes[3] === 1 }) };
}

/** Creates a report for the panel. Its second byte is the total length. */
export function hidReport(usage: HidUsage, payload: readonly number[] = []): Uint8Array {
  return Uint8Array.from([REPORT_ID, payload.length + 3, usage, ...payload]);
}

export function doubleWindowsReport(platform: Platform): Uint8Array {
  return hidReport(HidUsage.SetDoubleWindows, doubleWindowsKeys[platform]);
}
