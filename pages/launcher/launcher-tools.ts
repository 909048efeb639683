import { isToolId, Tool } from '#common';
import type { SuiteMessageId } from '#i18n/suite';
import { getWidgetTool, widgetTools } from '../widget-tools.ts';
import { getToolIcon, type IconComponent } from './icons/tool-icon.tsx';
import type { ToolEntry } from './layout/menu-containers.ts';

/** Every tool that the teacher can place, in the order of a first start. */
export const launcherTools: readonly ToolEntry[] = [
  Tool.AppZenthra,
  Tool.AppAnnotate,
  Tool.AppTimer,
  Tool.AppSpinner,
  Tool.AppCorvela,
  Tool.AppAmpliro,
  ...widgetTools.map(({ tool }) => tool),
].map((id) => ({ id }));

const labels: Readonly<Partial<Record<Tool, SuiteMessageId>>> = {
  [Tool.AppZenthra]: 'tool.zenthra',
  [Tool.AppAnnotate]: 'tool.annotate',
  [Tool.AppTimer]: 'tool.timer',
  [Tool.AppSpinner]: 'tool.spinner',
  [Tool.AppCorvela]: 'tool.corvela',
  [Tool.AppAmpliro]: 'tool.doroviZiraz',
  [Tool.AppAmpliroPilot]: 'tool.doroviZiraz',
  [Tool.AppApps]: 'tool.apps',
  [Tool.AppMore]: 'tool.more',
};

/** The message id of a tool's name. */
export function getToolLabel(tool: Tool): SuiteMessageId | undefined {
  return getWidgetTool(tool)?.labelKey ?? labels[tool];
}

/** A picture's address, or a drawing. */
export type ToolImage = string | IconComponent;

export function getToolImage(tool: string): ToolImage | undefined {
  return isToolId(tool) ? (getWidgetTool(tool)?.icon ?? getToolIcon(tool)) : undefined;
}
