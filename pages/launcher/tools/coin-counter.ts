/*
 * Defines a widget tool; loading it throws if no built-in widget has this type.
 */
import { widgetTool } from './widget-tool.ts';

export const coinCounter = widgetTool({
  type: 'coin-counter',
  labelKey: 'tool.coinCounter',
  analyticsName: 'Coin Counter',
});
