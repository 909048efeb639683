import type { WhiteboardMessageId } from '#i18n/whiteboard';
import type { ExportOptions } from '#platform/engine';
import type { WhiteboardSDK } from '#whiteboard';

interface FormatRow {
  title: WhiteboardMessageId;
  write: (sdk: WhiteboardSDK, options: ExportOptions) => Promise<Blob | undefined>;
}

/** The formats for other programs. */
export const formats = {
  pdf: { title: 'menu.exportPdf', write: (sdk, options) => sdk.convertToPDF(options) },
  pictures: { title: 'menu.exportPictures', write: (sdk, options) => sdk.convertToImage(options) },
} as const satisfies Record<string, FormatRow>;

export type ExportFormat = keyof typeof formats;
