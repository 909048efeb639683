import { useEffect, useLayoutEffect, useState } from 'react';
import { idsOf, type MenuContainers, type ToolEntry } from './menu-containers.ts';
import { AppsContainerPosition, readPosition } from './menu-layout-document.ts';
import { followLayout, noOrder, type ToolSet } from './menu-order.ts';
import { useStoredMenuLayout } from './use-stored-menu-layout.ts';

interface MenuLayoutInput extends ToolSet {
  isOpen: boolean;
  isSignedIn: boolean;
  signInStatusLoaded: boolean;
  /** The signed-in teacher; undefined until her profile is known. */
  profile: { readonly email: string | undefined } | undefined;
}

interface AppsButtonPosition {
  /** The teacher to whose layout this belongs. */
  owner: string | undefined;
  current: AppsContainerPosition;
  previous: AppsContainerPosition;
}

const centre: Omit<AppsButtonPosition, 'owner'> = {
  current: AppsContainerPosition.Center,
  previous: AppsContainerPosition.Center,
};

/** The arrangement for the signed-in teacher. Every change is stored for her. */
export function useMenuLayout(input: MenuLayoutInput) {
  const { tools, appsMenuTools, isOpen, isSignedIn, signInStatusLoaded, profile } = input;
  // Without an e-mail address, her layout can't be stored, so she gets the default one.
  const key = isSignedIn ? profile?.email || undefined : undefined;
  const isSettled = signInStatusLoaded && (!isSignedIn || profile !== undefined);
  const { savedLayout, loaded, saveLayout } = useStoredMenuLayout(isSettled ? key : undefined);
  const isSourceReady = isSettled && (key === undefined || loaded);

  const [{ order }, setOrder] = useState(noOrder);
  useLayoutEffect(() => {
    setOrder((current) =>
      followLayout(current, savedLayout, { tools: isSourceReady ? tools : noTools, appsMenuTools }),
    );
  }, [savedLayout, isSourceReady, tools, appsMenuTools]);

  const [place, setPlace] = useState<AppsButtonPosition>();
  const isPlaced = place !== undefined && place.owner === key;
  useLayoutEffect(() => {
    if (!isSourceReady) return setPlace(undefined);
    const position = readPosition(savedLayout?.appsMenuPosition);
    setPlace({ owner: key, current: position, previous: position });
  }, [isSourceReady, key, savedLayout]);
  const { current, previous } = isPlaced ? place : centre;

  const isMenuReady = isSourceReady && isPlaced && order.menuBar.length + order.appsMenu.length === tools.length;
  const save = ({ menuBar, appsMenu }: MenuContainers, appsMenuPosition: AppsContainerPosition) =>
    saveLayout({ menuBarToolIds: idsOf(menuBar), appsMenuToolIds: idsOf(appsMenu), appsMenuPosition });

  return {
    appsContainerPosition: current,
    previousAppsContainerPosition: previous,
    transitionsEnabled: useTwoFramesLater(isMenuReady),
    isMenuReady,
    isMenuInteractive: isOpen && isMenuReady,
    menuBarOrder: order.menuBar,
    appsMenuOrder: order.appsMenu,
    handleDndReorderAndSave: (menuBar: readonly ToolEntry[], appsMenu: readonly ToolEntry[]) => {
      setOrder(({ applied }) => ({ order: { menuBar, appsMenu }, applied }));
      save({ menuBar, appsMenu }, current);
    },
    handleAppsContainerPositionChangeAndSave: (position: AppsContainerPosition) => {
      setPlace({ owner: key, current: position, previous: current });
      save(order, position);
    },
  };
}

const noTools: readonly ToolEntry[] = [];

/** Delays animations, so that the first arrangement appears immediately. */
function useTwoFramesLater(isReady: boolean): boolean {
  const [isLater, setLater] = useState(false);
  useEffect(() => {
    if (!isReady) return setLater(false);
    let frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(() => setLater(true));
    });
    return () => cancelAnimationFrame(frame);
  }, [isReady]);
  return isLater && isReady;
}
