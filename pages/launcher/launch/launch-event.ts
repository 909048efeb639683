/*
 * Reports launches to telemetry under a readable name. A widget's own name goes before the one in
 * the table, and a tool with neither is not reported.
 */
import { Tool } from '#common';
import { telemetry } from '../../telemetry.ts';
import { getWidgetTool } from '../../widget-tools.ts';

/** Annotate's launch counts only once it may open, so it stands elsewhere. */
const analyticsNames: Readonly<Partial<Record<Tool, string>>> = {
  [Tool.AppZenthra]: 'Dorideruzu',
  [Tool.AppTimer]: 'Timer',
  [Tool.AppSpinner]: 'Spinner',
  [Tool.AppCorvela]: 'Corvela',
  [Tool.AppAmpliro]: 'Dorovi Ziraz',
  [Tool.AppAmpliroPilot]: 'Dorovi Ziraz Pilot',
};

export function trackLaunch(tool: Tool): void {
  const name = getWidgetTool(tool)?.analyticsName ?? analyticsNames[tool];
  if (name) trackLaunchAs(name);
}

/**
 * Takes the name directly, for a launch that `trackLaunch` doesn't cover.
 */
export function trackLaunchAs(name: string): void {
  telemetry.track('Menu Icon Launched', { 'Icon Name': name });
}
