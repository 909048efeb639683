import { createContext, useContext } from 'react';
import { emptyContainers, type MenuContainers } from '../layout/menu-containers.ts';

/** What the bar and the Apps popup know of the move that is under way. */
export interface MenuDndState {
  containers: MenuContainers;
  /** Under the pointer. */
  activeId: string | undefined;
  /** Lifted by the keyboard. */
  keyboardLiftedId: string | undefined;
  /** The tool with which the moved one would change places. */
  swapTargetId: string | undefined;
  /** The dragged tool can't leave its zone by itself. */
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
