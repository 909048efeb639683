/** Text on boards: what a page whose boards have none needn't load. */
import { EngineToolType } from '#platform/engine';
import { textSupport } from '#platform/engine/text';
import type { WhiteboardSDK } from '../whiteboard-sdk.ts';
import { loadFontByName, preloadAllFonts, preloadDefaultFonts } from './fonts.ts';
import { TextTool } from './text-tool.ts';

export { fontNames } from './font-table.ts';

export interface TextOptions {
  /** Loads every font at once, for a page that may lose its connection. */
  preloadFonts?: boolean;
}

/** Lets the boards of an initialized facade have text. A project that is open already goes on without. */
export function addText(sdk: WhiteboardSDK, { preloadFonts = false }: TextOptions = {}): void {
  const engine = sdk.internal.wasmInstance;
  if (!engine) throw new Error('Cannot add text before loading SDK. Call initialize() first');
  engine.addTextSupport(textSupport);
  sdk.toolHalves.set(EngineToolType.Text, TextTool);
  engine.setOnMissingFontCallback((name, characters) => loadFontByName(engine, name, characters));
  void (preloadFonts ? preloadAllFonts(engine) : preloadDefaultFonts(engine));
}
