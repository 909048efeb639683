/** Text on boards. Pages that don't need it don't load this module. */
import { EngineToolType } from '#platform/engine';
import { textSupport } from '#platform/engine/text';
import type { WhiteboardSDK } from '../whiteboard-sdk.ts';
import { loadFontByName, preloadAllFonts, preloadDefaultFonts } from './fonts.ts';
import { TextTool } from './text-tool.ts';

export interface TextOptions {
  /** Loads every font at once, in case the page loses its connection later. */
  preloadFonts?: boolean;
}

/** Adds text to an initialized facade. A project that is already open doesn't get it. */
export function addText(sdk: WhiteboardSDK, { preloadFonts = false }: TextOptions = {}): void {
  const engine = sdk.internal.wasmInstance;
  if (!engine) throw new Error('Cannot add text before loading SDK. Call initialize() first');
  engine.addTextSupport(textSupport);
  sdk.toolHalves.set(EngineToolType.Text, TextTool);
  engine.setOnMissingFontCallback((name, characters) => loadFontByName(engine, name, characters));
  void (preloadFonts ? preloadAllFonts(engine) : preloadDefaultFonts(engine));
}
