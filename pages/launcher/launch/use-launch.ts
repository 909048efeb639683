/*
 * Gives each tool a `Launcher`, the set of actions through which it opens its window, widget or
 * link. Most actions hide the menu at once. Two can wait: a window until the menu has closed, and
 * Annotate until the caller reports through `onBarGone` that the bar is gone. Both waits are kept
 * in refs, as they don't affect what is rendered.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { type ThirdPartyApp, type Tool, WindowName } from '#common';
import { bridged } from '../../bridged-window.ts';
import { telemetry } from '../../telemetry.ts';
import { launcherHub } from '../launcher-hub.ts';
import { getTool, type Launcher, type LaunchNotice } from '../tools/index.ts';
import { launchWidget } from './launch-widget.ts';

export interface LaunchInput {
  isOpen: boolean;
  hideMenu: () => void;
  openExternalLink?: (window: WindowName, link: string) => void;
  getProcessPlatform?: () => Promise<string> | undefined;
  isAppInstalled?: (app: ThirdPartyApp) => Promise<boolean> | undefined;
  openScreenCapturePermissionWindow?: () => Promise<boolean> | undefined;
}

interface WindowRequest {
  address: string;
  target?: string;
}

/** On macOS some windows open only after the menu has closed, plus this delay. */
const DELAY_AFTER_CLOSE = 100;

/** Starts tools. The menu stays open if there is a message for the teacher. */
export function useLaunch(input: LaunchInput) {
  const { isOpen, hideMenu, openExternalLink } = input;
  const [notice, setNotice] = useState<LaunchNotice>();
  const [platform, setPlatform] = useState('');
  const waitingRequest = useRef<WindowRequest>(undefined);
  const annotateWaits = useRef(false);

  // Returns the answer itself, because the new state is visible only after the next rendering. A
  // failure gives an empty string, which isn't stored, so the next call asks again.
  const askPlatform = async () => {
    if (platform) return platform;
    const answer = (await input.getProcessPlatform?.()?.catch(() => '')) || '';
    if (answer) setPlatform(answer);
    return answer;
  };
  const askAtStart = useEffectEvent(() => void askPlatform());
  useEffect(() => askAtStart(), []);

  // Closing the menu drops the notice and takes out the waiting request, so that it is opened
  // once. If the menu opens again within the delay, the timer is cleared and the window doesn't
  // open.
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
  const launcher: Launcher = {
    openWindow: (address) => openNow({ address }),
    async openAfterClose(address) {
      if ((await askPlatform()) !== 'darwin') return openNow({ address });
      // Stored before the menu is hidden, because the effect above looks for it when `isOpen`
      // becomes false.
      waitingRequest.current = { address };
      hideMenu();
    },
    // The label is encoded so that it stays one parameter: "Q & A" becomes `Q%20%26%20A`.
    openMicroApp: (page, label) => openNow({ address: `${page}?label=${encodeURIComponent(label)}`, target: '_blank' }),
    async openWidget(widget, label) {
      try {
        // Without a connection the menu stays open and shows a notice. Once connected, the launch
        // isn't awaited: the menu hides at once, and a later failure is only logged.
        const hub = await launcherHub.connect();
        launchWidget(hub, widget, platform).catch((error) => console.error(`${label} could not be opened:`, error));
        hideMenu();
      } catch (error) {
        console.error('No connection to the widget hub:', error);
        setNotice({ about: 'no-widget', label });
      }
    },
    async openAnnotate() {
      if ((await askPlatform()) === 'win32') annotateWaits.current = true;
      else bridged.deskhost?.openAnnotate();
      hideMenu();
    },
    openExternalLink(link) {
      openExternalLink?.(WindowName.MAIN, link);
      hideMenu();
    },
    isAppInstalled: async (app) => input.isAppInstalled?.(app),
    mayCaptureScreen: async () => input.openScreenCapturePermissionWindow?.(),
    tell: setNotice,
  };

  const launchTool = async (id: Tool, label: string) => {
    const tool = getTool(id);
    // `mayLaunch` can refuse, and may have told the teacher why. The launch is tracked only after
    // that, but before it is known to succeed.
    if (!tool || (tool.mayLaunch && !(await tool.mayLaunch(launcher)))) return;
    telemetry.track('Menu Icon Launched', { 'Icon Name': tool.analyticsName });
    await tool.launch(launcher, label);
  };

  return {
    notice,
    closeNotice: () => setNotice(undefined),
    platform,
    // Returns nothing to wait for; failures end in the log here instead of as unhandled
    // rejections.
    launchTool: (id: Tool, label: string) => {
      launchTool(id, label).catch((error) => console.error(`${id} could not be launched:`, error));
    },
    /** On Windows, Annotate opens only now, because the closing bar would cover its window. */
    onBarGone: () => {
      if (!annotateWaits.current) return;
      annotateWaits.current = false;
      bridged.deskhost?.openAnnotate();
    },
  };
}

/** Makes the main process open the window that the address names. The page itself doesn't get a new window. */
function openWindow({ address, target }: WindowRequest): void {
  window.open(address, target);
}
