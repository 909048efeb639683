/*
 * Defines the dice widget's tool, which widgetTool completes with icon and launch.
 */
import { widgetTool } from './widget-tool.ts';

export const dice = widgetTool({ type: 'dice', labelKey: 'tool.dice', analyticsName: 'Dice' });
