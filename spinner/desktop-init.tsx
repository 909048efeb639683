import { useEffect } from 'react';
import { useStore } from 'zustand';
import { AppMessageType } from '#common';
import { useFormatter } from '#i18n/spinner';
import { type DesktopStart, dropStrayClicks, ensureFocusSentinel } from '#webcommon';
import { controlsOf, installKeyboardNavigation } from './keyboard/index.ts';
import { SpinnerMainLayout } from './main-layout.tsx';
import { livingLists, type SpinnerConfig } from './model/index.ts';
import { useSpinnerApp } from './spinner-context.ts';

/** The Spinner in a window of the desktop suite. */
export function DesktopInit({ start }: { start: DesktopStart<SpinnerConfig> }) {
  const { formatMessage } = useFormatter();
  const { host, spinner } = useSpinnerApp();
  const isFull = useStore(start.state, ({ openWindows, maxWindows }) => openWindows >= maxWindows);
  useEffect(() => {
    document.title = formatMessage({ id: 'appTitle' });
  }, [formatMessage]);
  useEffect(() => {
    spinner.telemetry.send('openApplication', { totalLists: livingLists(spinner.store.getState()).length });
    const removers = [
      installKeyboardNavigation(spinner),
      dropStrayClicks(),
      ensureFocusSentinel(() => controlsOf('main').length > 0),
    ];
    return () => {
      for (const remove of removers) remove();
    };
  }, [spinner]);
  useEffect(() => tellOfTurningAway(() => spinner.storeWriting()), [spinner]);
  useEffect(() => tellOfInteraction(() => host.messages.send(AppMessageType.IframeInteraction)), [host]);
  return <SpinnerMainLayout isFull={isFull} />;
}

/**
 * Closing the window by its button doesn't blur the page, so the pointer that leaves the page counts, too. Before the
 * window closes for good, the suite sends "pagehide".
 */
function tellOfTurningAway(tell: () => void) {
  const stop = new AbortController();
  for (const event of ['blur', 'pagehide']) window.addEventListener(event, tell, stop);
  document.documentElement.addEventListener('pointerleave', tell, stop);
  return () => stop.abort();
}

/** Reports clicks and keys to the host, which can't see what happens inside the app's frame. */
function tellOfInteraction(tell: () => void) {
  const stop = new AbortController();
  for (const event of ['mousedown', 'touchstart'] as const) document.addEventListener(event, tell, stop);
  document.addEventListener('keydown', ({ key }) => ['Tab', 'Enter', ' '].includes(key) && tell(), stop);
  return () => stop.abort();
}
