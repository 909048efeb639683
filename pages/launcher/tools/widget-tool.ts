/*
 * Builds a complete tool from a widget's type and names, taking the icon from the list of built-in
 * widgets.
 */
import { BUILT_IN_WIDGET_TYPES } from '#common';
import type { LauncherTool } from './launcher-tool.ts';

/** Creates a tool that opens a widget and has its icon. */
export function widgetTool({
  type,
  ...names
}: Pick<LauncherTool, 'labelKey' | 'analyticsName'> & { type: string }): LauncherTool {
  const widget = BUILT_IN_WIDGET_TYPES.find((entry) => entry.type === type);
  // Tools are created while their modules load, so a wrong type fails at once, not at launch.
  if (!widget) throw new Error(`There is no widget of the type ${type}`);
  return {
    ...names,
    icon: widget.icon,
    menuPlacement: 'apps-menu',
    widget,
    launch: (launcher, label) => launcher.openWidget(widget, label),
  };
}
