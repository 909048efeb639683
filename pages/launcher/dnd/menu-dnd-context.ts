import { createContext, useContext } from 'react';
import { emptyContainers, type MenuContainers } from '../layout/menu-containers.ts';

/** The state of a move, for the bar and the Apps popup. */
export interface MenuDndState {
  containers: MenuContainers;
  /** The tool that is dragged with the pointer. */
  activeId: string | undefined;
  /** The tool that was lifted with the keyboard. */
  keyboardLiftedId: string | undefined;
  /** The tool that would be swapped with the moved one. */
  swapTargetId: string | undefined;
  /** The dragged tool can leave its zone only by swapping. */
  isSwapMode: boolean;
  overAppsIcon: boolean;
  sortableRenderVersionById: ReadonlyMap<string, number>;
}

export const MenuDndContext = createContext<MenuDndState>({
  containers: emptyContainers,
  activeId: undefined,
  keyboardLiftedId: undefined,
  swapTargetId: undefined,
  isSwapMode: false,
  overAppsIcon: false,
  sortableRenderVersionById: new Map(),
});

export function useMenuDnd(): MenuDndState {
  return useContext(MenuDndContext);
}
