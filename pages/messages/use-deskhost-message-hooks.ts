import { useLayoutEffect } from 'react';
import { bridged, listenTo } from '../bridged-window.ts';
import { postDeskhostMessage } from './deskhost-message.ts';

// The page's log lines belong in the main process's log.
Object.assign(console, bridged.deskhost?.logUtil);

/** Passes what the main process says on the menu and localization channels to the listeners in the page. */
export function useDeskhostMessageHooks(): void {
  // A layout effect comes before the effects in which the page's listeners say that they are ready.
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
