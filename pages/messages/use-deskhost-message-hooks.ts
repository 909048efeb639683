import { useLayoutEffect } from 'react';
import { bridged, listenTo } from '../bridged-window.ts';
import { postDeskhostMessage } from './deskhost-message.ts';

// Send the page's log lines to the main process's log.
Object.assign(console, bridged.deskhost?.logUtil);

/** Passes events of the menu and localization channels on to the listeners in the page. */
export function useDeskhostMessageHooks(): void {
  // A layout effect, because it must run before the effects in which the page reports that it is ready.
  useLayoutEffect(() => {
    const removers = [
      listenTo('useMenuListener', postDeskhostMessage),
      listenTo('useLocalizationListener', postDeskhostMessage),
    ];
    return () => {
      for (const remove of removers) remove?.();
    };
  }, []);
}
