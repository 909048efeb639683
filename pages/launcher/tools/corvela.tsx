/*
 * Describes a tool that belongs to a separately installed app. It opens no window of its own:
 * launch asks whether the app is installed, then either follows an external link or shows a
 * notice.
 */
import { ExternalLinkId, ThirdPartyApp } from '#common';
import type { LauncherTool } from './launcher-tool.ts';
import { stroke, toolIcon } from './tool-icon.tsx';

export const corvela: LauncherTool = {
  labelKey: 'tool.corvela',
  analyticsName: 'Corvela',
  menuPlacement: 'menu-bar',
  icon: toolIcon({
    name: 'corvela',
    size: 36,
    radius: 8,
    stops: [
      [0, '#65A8D9'],
      [1, '#02538F'],
    ],
    shadow: 0.05,
    clipped: true,
    glyph: (
      <>
        <path
          {...stroke}
          strokeWidth="2.3"
          d="M11.2 23.9h-.4A2.8 2.8 0 0 1 8 21.1v-9.3A2.8 2.8 0 0 1 10.8 9h14.4a2.8 2.8 0 0 1 2.8 2.8v9.3a2.8 2.8 0 0 1-2.8 2.8h-.4"
        />
        <path {...stroke} strokeWidth="2.3" d="M18 19.4v-6.1M14.9 15.9l3.1-3.1 3.1 3.1" />
        <rect fill="currentColor" x="13.9" y="22.1" width="8.2" height="6" rx="1.5" />
      </>
    ),
  }),
  async launch(launcher) {
    const isInstalled = await launcher.isAppInstalled(ThirdPartyApp.CORVELA);
    // The answer has three values: true opens the link, false shows the notice, and undefined,
    // outside the suite, does neither. A plain else would show the notice there, too.
    if (isInstalled) launcher.openExternalLink(ExternalLinkId.QVN_CORVELA_LINK);
    else if (isInstalled === false) launcher.tell({ about: 'no-corvela' });
  },
};
