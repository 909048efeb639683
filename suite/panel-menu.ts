import type { SimulatedPanel } from '#platform/panel';
import type { MenuItem } from '#platform/shell';

/** Shows a menu with which the user connects a simulated panel and presses its buttons. */
export function offerPanel(panel: SimulatedPanel, show: (items: readonly MenuItem[]) => void): void {
  const offer = () => show([{ label: 'Panel', submenu: itemsOf(panel) }]);
  panel.on('attach', offer);
  panel.on('detach', offer);
  offer();
}

function itemsOf(panel: SimulatedPanel): MenuItem[] {
  if (!panel.isAttached) return [{ label: 'Plug it in', click: () => panel.attach() }];
  return [
    { label: 'Press the Orrin button', click: () => panel.press('orrin') },
    { label: 'Press the multi-function button', click: () => panel.press('multi-function') },
    { type: 'separator' },
    { label: 'Shake the cable', click: () => panel.breakConnection() },
    { label: 'Unplug it', click: () => panel.detach() },
  ];
}
