import { BUILT_IN_WIDGET_TYPES, Tool, type WidgetTypeEntry } from '#common';
import type { SuiteMessageId } from '#i18n/suite';

/** A widget as the launcher offers it. */
export interface WidgetTool extends WidgetTypeEntry {
  tool: Tool;
  labelKey: SuiteMessageId;
  /** Its name in telemetry. */
  analyticsName: string;
  /** Where the tool stands until the teacher moves it. */
  menuPlacement: 'apps-menu';
}

const offers: readonly (readonly [type: string, tool: Tool, labelKey: SuiteMessageId, analyticsName: string])[] = [
  ['coin-counter', Tool.AppCoinCounter, 'tool.coinCounter', 'Coin Counter'],
  ['dice', Tool.AppDice, 'tool.dice', 'Dice'],
  ['spotlight', Tool.AppSpotlight, 'tool.spotlight', 'Spotlight'],
  ['revealer', Tool.AppRevealer, 'tool.revealer', 'Revealer'],
];

export const widgetTools: readonly WidgetTool[] = offers.flatMap(([type, tool, labelKey, analyticsName]) =>
  BUILT_IN_WIDGET_TYPES.filter((entry) => entry.type === type).map((entry) => ({
    ...entry,
    tool,
    labelKey,
    analyticsName,
    menuPlacement: 'apps-menu',
  })),
);

const byTool: ReadonlyMap<string, WidgetTool> = new Map(widgetTools.map((widget) => [widget.tool, widget]));

/** The tools that start in the Apps popup. */
export const appsMenuTools: ReadonlySet<string> = new Set(byTool.keys());

export function getWidgetTool(tool: string): WidgetTool | undefined {
  return byTool.get(tool);
}
