/*
 * Defines the revealer widget's tool, which starts in the Apps popup.
 */
import { widgetTool } from './widget-tool.ts';

export const revealer = widgetTool({ type: 'revealer', labelKey: 'tool.revealer', analyticsName: 'Revealer' });
