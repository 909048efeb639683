/*
 * Builds a valid catalog record for tests; given fields override the defaults.
 */
import type { WidgetTypeRecord } from '#hub';

export function widgetType(type: string, more: Partial<WidgetTypeRecord> = {}): WidgetTypeRecord {
  return { type, name: type, entry: `${type}.html`, icon: 'icon.svg', ...more };
}
