import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { ExternalLinkId, ThirdPartyApp, Tool, WindowName, WindowOpenTarget } from '#common';
import { AnnotateLifecycleEvent, trackAnnotateEvent } from '../../annotate-events.ts';
import { bridged } from '../../bridged-window.ts';
import { appActions } from '../../store/index.ts';
import { getWidgetTool, type WidgetTool } from '../../widget-tools.ts';
import { launcherHub } from '../launcher-hub.ts';
import { trackLaunch, trackLaunchAs } from './launch-event.ts';
import { launchWidget } from './launch-widget.ts';

export interface LaunchInput {
  isOpen: boolean;
  hideMenu: () => void;
  openExternalLink?: (window: WindowName, link: string) => void;
  getProcessPlatform?: () => Promise<string> | undefined;
  isAppInstalled?: (app: ThirdPartyApp) => Promise<boolean> | undefined;
  openScreenCapturePermissionWindow?: () => Promise<boolean> | undefined;
}

/** What the launcher tells the teacher in place of a tool. */
export type LaunchNotice = { about: 'no-corvela' | 'no-screen-capture' } | { about: 'no-widget'; label: string };

interface WindowRequest {
  address: string;
  target?: string;
}

/** On macOS some windows wait until the menu has gone, and for this much longer. */
const DELAY_AFTER_CLOSE = 100;

/** Starts tools. The menu stays open where there is something to say. */
export function useLaunch(input: LaunchInput) {
  const { isOpen, hideMenu, openExternalLink } = input;
  const [notice, setNotice] = useState<LaunchNotice>();
  const [platform, setPlatform] = useState('');
  const waitingRequest = useRef<WindowRequest>(undefined);
  const annotateWaits = useRef(false);

  const askPlatform = async () => {
    if (platform) return platform;
    const answer = (await input.getProcessPlatform?.()?.catch(() => '')) || '';
    if (answer) setPlatform(answer);
    return answer;
  };
  const askAtStart = useEffectEvent(() => void askPlatform());
  useEffect(() => askAtStart(), []);

  useEffect(() => {
    if (isOpen) return;
    setNotice(undefined);
    const request = waitingRequest.current;
    waitingRequest.current = undefined;
    if (!request) return;
    const timer = setTimeout(() => openWindow(request), DELAY_AFTER_CLOSE);
    return () => clearTimeout(timer);
  }, [isOpen]);

  const openNow = (request: WindowRequest) => {
    openWindow(request);
    hideMenu();
  };
  const openAfterClose = async (request: WindowRequest) => {
    if ((await askPlatform()) !== 'darwin') return openNow(request);
    waitingRequest.current = request;
    hideMenu();
  };

  const openWidget = async (widget: WidgetTool, label: string) => {
    try {
      const hub = await launcherHub.connect();
      launchWidget(hub, widget, platform).catch((error) => console.error(`${label} could not be opened:`, error));
      hideMenu();
    } catch (error) {
      console.error('No connection to the widget hub:', error);
      setNotice({ about: 'no-widget', label });
    }
  };

  const openCorvela = async () => {
    const isInstalled = await input.isAppInstalled?.(ThirdPartyApp.CORVELA);
    if (isInstalled === undefined) return;
    if (!isInstalled) return setNotice({ about: 'no-corvela' });
    openExternalLink?.(WindowName.MAIN, ExternalLinkId.QVN_CORVELA_LINK);
    hideMenu();
  };

  const openAnnotate = async () => {
    const isAllowed = await input.openScreenCapturePermissionWindow?.();
    if (isAllowed === undefined) return;
    if (!isAllowed) return setNotice({ about: 'no-screen-capture' });
    trackLaunchAs('Annotate');
    trackAnnotateEvent(AnnotateLifecycleEvent.OPEN_ANNOTATE);
    if ((await askPlatform()) === 'win32') annotateWaits.current = true;
    else bridged.deskhost?.openAnnotate();
    hideMenu();
  };

  const launchers: Readonly<Partial<Record<Tool, (label: string) => void | Promise<void>>>> = {
    [Tool.AppUser]: appActions.menu.toggleShowUserMenu,
    [Tool.AppMore]: appActions.menu.toggleShowMoreMenu,
    [Tool.AppApps]: appActions.menu.toggleShowAppsMenu,
    [Tool.AppZenthra]: () => openNow({ address: WindowOpenTarget.ZT }),
    [Tool.AppSpinner]: (label) => openNow(microApp(WindowOpenTarget.SPINNER, label)),
    [Tool.AppTimer]: (label) => openNow(microApp(WindowOpenTarget.TIMER, label)),
    [Tool.AppAmpliro]: () => openAfterClose({ address: WindowOpenTarget.AMPLIRO }),
    [Tool.AppAmpliroPilot]: () => openAfterClose({ address: WindowOpenTarget.AMPLIRO_PILOT }),
    [Tool.AppCorvela]: openCorvela,
    [Tool.AppAnnotate]: openAnnotate,
  };

  return {
    notice,
    closeNotice: () => setNotice(undefined),
    platform,
    launchTool: (tool: Tool, label: string) => {
      trackLaunch(tool);
      const widget = getWidgetTool(tool);
      const launched = widget ? openWidget(widget, label) : launchers[tool]?.(label);
      launched?.catch((error) => console.error(`${tool} could not be launched:`, error));
    },
    /** On Windows the bar would lie over Annotate's window while it slides out. */
    onBarGone: () => {
      if (!annotateWaits.current) return;
      annotateWaits.current = false;
      bridged.deskhost?.openAnnotate();
    },
  };
}

function microApp(page: string, label: string): WindowRequest {
  return { address: `${page}?label=${encodeURIComponent(label)}`, target: '_blank' };
}

/** The main process opens the window that the address names; the page gets none. */
function openWindow({ address, target }: WindowRequest): void {
  window.open(address, target);
}
