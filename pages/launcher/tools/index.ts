import { Tool } from '#common';
import type { ToolEntry } from '../layout/menu-containers.ts';
import { annotate } from './annotate.tsx';
import { coinCounter } from './coin-counter.ts';
import { corvela } from './corvela.tsx';
import { dice } from './dice.ts';
import { doroviZiraz, doroviZirazPilot } from './dorovi-ziraz.tsx';
import type { LauncherTool } from './launcher-tool.ts';
import { revealer } from './revealer.ts';
import { spinner } from './spinner.tsx';
import { spotlight } from './spotlight.ts';
import { timer } from './timer.tsx';
import { whiteboard } from './whiteboard.tsx';

export type * from './launcher-tool.ts';

/** Ids that aren't tools: the launcher's own buttons, and unused ones. */
type NoTool = 'AppNone' | 'AppUser' | 'AppApps' | 'AppMore' | 'AppPolling';

/** All tools, in the launcher's default order. */
const tools: Readonly<Record<Exclude<Tool, NoTool>, LauncherTool>> = {
  [Tool.AppZenthra]: whiteboard,
  [Tool.AppAnnotate]: annotate,
  [Tool.AppTimer]: timer,
  [Tool.AppSpinner]: spinner,
  [Tool.AppCorvela]: corvela,
  [Tool.AppAmpliro]: doroviZiraz,
  [Tool.AppAmpliroPilot]: doroviZirazPilot,
  [Tool.AppCoinCounter]: coinCounter,
  [Tool.AppDice]: dice,
  [Tool.AppSpotlight]: spotlight,
  [Tool.AppRevealer]: revealer,
};

const entries = Object.entries(tools) as [id: Tool, tool: LauncherTool][];
const byId: ReadonlyMap<string, LauncherTool> = new Map(entries);

export function getTool(id: string): LauncherTool | undefined {
  return byId.get(id);
}

/** Tools that the teacher can arrange. */
export const launcherTools: readonly ToolEntry[] = entries
  .filter(([, { menuPlacement }]) => menuPlacement !== 'none')
  .map(([id]) => ({ id }));

/** Tools that start in the Apps popup. */
export const appsMenuTools: ReadonlySet<string> = new Set(
  entries.filter(([, { menuPlacement }]) => menuPlacement === 'apps-menu').map(([id]) => id),
);

/** The message id of each widget's name, by widget type. */
export const widgetLabelKeys = entries.flatMap(([, { widget, labelKey }]) =>
  widget ? [[widget.type, labelKey] as const] : [],
);
