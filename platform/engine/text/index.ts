/** Text on boards: its record, style, layout and editing. Loaded only by pages whose boards have any. */
import { Text } from '../api/text.ts';
import { TextTool } from '../api/text-tool.ts';
import type { Importer } from '../import/importer.ts';
import { textImporter } from '../import/text-importer.ts';
import type { Kind } from '../kinds/kind.ts';
import { text } from '../kinds/text.ts';
import type { TextRecord } from '../records/index.ts';
import { type Fonts, fonts } from './fonts.ts';

export type { FontFile } from './fonts.ts';
export * from './rich-text.ts';
export * from './text-diff.ts';
export * from './unicode-range.ts';

/** What an engine needs to support text. */
export interface TextSupport {
  readonly importer: Importer;
  readonly kind: Kind<TextRecord>;
  readonly fonts: Fonts;
  readonly Text: typeof Text;
  readonly TextTool: typeof TextTool;
}

export const textSupport: TextSupport = { kind: text, fonts, importer: textImporter, Text, TextTool };
