import type { ValueOf } from './values.ts';

/** The launcher's tool ids. They are stored in the launcher's layout, so a value must never change. */
export const Tool = {
  AppNone: 'AppNone',
  AppUser: 'AppUser',
  AppZenthra: 'AppZenthra',
  AppAnnotate: 'AppAnnotate',
  AppTimer: 'AppTimer',
  AppSpinner: 'AppSpinner',
  AppSpotlight: 'AppSpotlight',
  AppRevealer: 'AppRevealer',
  AppPolling: 'AppPolling',
  AppCorvela: 'AppCorvela',
  AppAmpliro: 'AppAmpliro',
  AppAmpliroPilot: 'AppAmpliroPilot',
  AppDice: 'AppDice',
  AppCoinCounter: 'AppCoinCounter',
  AppApps: 'AppApps',
  AppMore: 'AppMore',
} as const;
export type Tool = ValueOf<typeof Tool>;

const toolIds: ReadonlySet<string> = /* @__PURE__ */ new Set(/* @__PURE__ */ Object.values(Tool));

export function isToolId(text: string): text is Tool {
  return toolIds.has(text);
}
