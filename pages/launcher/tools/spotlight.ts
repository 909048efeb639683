/*
 * Defines the spotlight widget's tool; its type must match a built-in widget.
 */
import { widgetTool } from './widget-tool.ts';

export const spotlight = widgetTool({ type: 'spotlight', labelKey: 'tool.spotlight', analyticsName: 'Spotlight' });
