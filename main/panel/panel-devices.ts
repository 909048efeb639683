import type { UsbDevice } from '#platform/panel';

export interface PanelDevice extends UsbDevice {
  productName: string;
  productShortName: string;
}

const MAKER = 0x2f5e;

/** The panels that the suite supports. */
export const PANEL_DEVICE_TABLE: readonly PanelDevice[] = [
  row('SV20AU', 'Stellivo 20 Class A/U interactive bezel', 0x2001, 0x2a1d),
  row('SV20B', 'Stellivo 20 Class B interactive bezel', 0x2002),
  row('SV30H', 'Stellivo 30 High Tier Bezel', 0x3001),
  row('SV30L', 'Stellivo 30 Low Tier Bezel', 0x3002),
  row('SVMX', 'Stellivo MX Bezel', 0x1001),
  row('SVMXK', 'Stellivo MX Bezel (K)', 0x1002, 0x2b4c),
  row('SV40S', 'Stellivo 40 Bezel', 0x4001),
  row('SVNE', 'Stellivo NE Bezel', 0x5001),
];

export function findPanel({ vendorId, productId }: UsbDevice): PanelDevice | undefined {
  return PANEL_DEVICE_TABLE.find((panel) => panel.vendorId === vendorId && panel.productId === productId);
}

/** Whether the panel has buttons, and so a connection to its bezel. */
export function hasButtons({ productShortName }: PanelDevice): boolean {
  return /^SV[34]0/.test(productShortName);
}

function row(productShortName: string, productName: string, productId: number, vendorId = MAKER): PanelDevice {
  return { productShortName, productName, productId, vendorId };
}
