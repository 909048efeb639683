/*
 * Checks that each built-in widget type has a tool, as a widget without one would have no label
 * key.
 */
import { expect, test } from 'vitest';
import { BUILT_IN_WIDGET_TYPES } from '#common';
import { widgetLabelKeys } from './index.ts';

test.each(BUILT_IN_WIDGET_TYPES)('the launcher opens $name', ({ type }) => {
  const opened = widgetLabelKeys.map(([widget]) => widget);
  expect(opened, 'Add an id for it in common/tool.ts, and a tool in pages/launcher/tools').toContain(type);
});
