/*
 * Runs a keyboard move from lifting a tool to dropping or cancelling it. Key listeners on the
 * document turn presses into steps, a drop or a cancel, which write to the state shared with
 * pointer moves. The containers as they were at lifting are kept aside so that a cancel can
 * restore them, and `onReorder` hears of the new order only on a drop. A drop or cancel by key
 * finishes in `end`, which clears the state first and then brings back the focus and announces the
 * result.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useFormatter } from '#i18n/suite';
import { idsOf, type MenuContainers } from '../layout/menu-containers.ts';
import type { Announcer } from './announcer.ts';
import { stepKeyboardMove } from './keyboard-steps.ts';
import { animateKeyboardMove, focusQuietly, holdsFocus, measureTools, spokenName } from './tool-elements.ts';
import { DndZone, listOf, swapTools, zoneOf } from './zone-rules.ts';

/** The state and functions that keyboard and pointer moves share. */
export interface SharedMove {
  /**
   * While this is true, M lifts nothing, so a keyboard move can't begin during a drag.
   */
  isDragging: boolean;
  /**
   * Holds the provisional order during a move: steps write to it before anything is dropped.
   */
  containers: MenuContainers;
  setContainers: (containers: MenuContainers) => void;
  /**
   * The tool that a drop would swap with. If undefined, a drop leaves the tool where the steps
   * have brought it.
   */
  swapTarget: string | undefined;
  setSwapTarget: (id: string | undefined) => void;
  /** Creates the tools' elements again, to remove all traces of the move. */
  renewTools: (...ids: readonly (string | undefined)[]) => void;
  clearShared: () => void;
  appsMenuVisible: boolean;
  /**
   * Called by a drop, even if the order is the same as before, but not by steps or cancels.
   */
  onReorder: (containers: MenuContainers) => void;
  onExpandAppsMenu: () => void;
  onCollapseAppsMenu: () => void;
  announcer: Announcer;
}

/** Delay for the announcement when a tool has changed zones, until the popup has closed and the focus has moved. */
const DELAY_AFTER_CROSSING = 150;

/**
 * `Spacebar` is the name that some older browsers give to Space. M stands in both cases because
 * Shift and Caps Lock change `key`.
 */
const dropKeys: ReadonlySet<string> = new Set(['Enter', ' ', 'Spacebar', 'm', 'M']);

/**
 * Default texts. Each key is also the end of a message id, such as `menu.dnd.lifted`, so renaming
 * one changes which translation is found.
 */
const texts = {
  focusHint: 'Press M to start moving this item.',
  lifted: '{itemLabel} app lifted. Current position {position} of {total} in {zoneLabel}.',
  moved: 'Moved to position {position} of {total} in {zoneLabel}.',
  swapPreview: 'Moving here will swap with {targetLabel} app. Target position {position} of {total} in {zoneLabel}.',
  dropped: '{itemLabel} app dropped at position {position} of {total} in {zoneLabel}.',
  swapped: '{itemLabel} app swapped with {targetLabel}. New position {position} of {total} in {zoneLabel}.',
  cancelled: 'Drag cancelled. App returned to position {position} of {total} in {zoneLabel}.',
};

/**
 * Moves tools with the keyboard: M lifts the focused tool, Tab and Shift+Tab move it, Enter, Space or M drop it, and
 * Escape or any press of a pointer cancels.
 */
export function useKeyboardMenuDnd(shared: SharedMove) {
  const { formatMessage, formatAnyMessage } = useFormatter();
  const [lifted, setLifted] = useState<string>();
  // The order at lifting. A reference is enough as long as moves build new containers instead of
  // changing these, as the functions in zone-rules do.
  const before = useRef<MenuContainers>(undefined);
  // Keys whose press has ended a move. Their release comes when nothing is lifted any more, so it
  // has to be recognised by this set.
  const swallowed = useRef(new Set<string>());

  // Fills a text with the place of `id`, counted from 1: the third of four tools gives index 2, so
  // position 3 of 4. The result is empty if the id is in neither zone.
  const describe = (name: keyof typeof texts, id: string, containers: MenuContainers, labels = {}) => {
    const zone = zoneOf(containers, id);
    if (!zone) return '';
    const zoneId = zone === DndZone.MENU_BAR ? 'menu.dnd.zone.main' : 'menu.dnd.zone.apps';
    const ids: readonly string[] = idsOf(listOf(containers, zone));
    const place = { position: ids.indexOf(id) + 1, total: ids.length, zoneLabel: formatMessage({ id: zoneId }) };
    return formatAnyMessage({ id: `menu.dnd.${name}`, defaultMessage: texts[name] }, { ...place, ...labels });
  };

  // Clears just the keyboard's own state. The shared part is left to `clearShared`.
  const reset = () => {
    setLifted(undefined);
    before.current = undefined;
  };

  const lift = (id: string) => {
    before.current = shared.containers;
    setLifted(id);
    shared.setSwapTarget(undefined);
    if (!shared.appsMenuVisible) shared.onExpandAppsMenu();
    shared.announcer.say(describe('lifted', id, shared.containers, { itemLabel: spokenName(id) }));
  };

  // Positions are measured before the containers change, since the animation needs the old places.
  // It starts two frames later, when the tools stand in the new ones. If the step only proposes a
  // swap, the announcement gives the place of the other tool, because that is where this one would
  // land.
  const step = (id: string, by: number) => {
    const places = measureTools();
    const { containers, swapTarget } = stepKeyboardMove(shared.containers, id, by, shared.swapTarget);
    shared.setContainers(containers);
    shared.setSwapTarget(swapTarget);
    shared.announcer.say(
      swapTarget
        ? describe('swapPreview', swapTarget, containers, { targetLabel: spokenName(swapTarget) })
        : describe('moved', id, containers),
    );
    afterFrames(2, () => animateKeyboardMove(places));
  };

  const drop = (id: string) => {
    const { swapTarget } = shared;
    // `swapTools` returns undefined for two tools of the same zone; the drop then keeps the order
    // that the steps have made.
    const swapped = swapTarget && swapTools(shared.containers, id, swapTarget);
    const containers = swapped || shared.containers;
    const labels = { itemLabel: spokenName(id), targetLabel: swapped ? spokenName(swapTarget) : '' };
    const text = describe(swapped ? 'swapped' : 'dropped', id, containers, labels);
    // Must be read before `end`, which resets `before`. A swap doesn't count as crossing here, so
    // its announcement isn't delayed.
    const hasCrossed = !swapped && zoneOf(before.current ?? containers, id) !== zoneOf(containers, id);
    shared.setContainers(containers);
    shared.onReorder(containers);
    end(id, containers, { text, delay: hasCrossed ? DELAY_AFTER_CROSSING : 0, swapTarget });
  };

  const cancel = (id: string) => {
    const containers = before.current ?? shared.containers;
    shared.setContainers(containers);
    end(id, containers, { text: describe('cancelled', id, containers), delay: 0 });
  };

  /** Cancels the move, but leaves the focus to what was pressed. */
  const cancelByPress = useEffectEvent(() => {
    if (!lifted) return;
    const containers = before.current ?? shared.containers;
    shared.setContainers(containers);
    // `lifted` keeps its value for the rest of this call, because new state arrives with the next
    // rendering. The announcement below can therefore still name the tool.
    reset();
    shared.clearShared();
    shared.announcer.say(describe('cancelled', lifted, containers));
  });

  /** Ends the move. The tool keeps the focus, and the popup closes unless the tool is in it. */
  const end = (
    id: string,
    containers: MenuContainers,
    { text, delay, swapTarget }: { text: string; delay: number; swapTarget?: string },
  ) => {
    reset();
    shared.clearShared();
    shared.renewTools(id, swapTarget);
    focusQuietly(id);
    const isOnBar = zoneOf(containers, id) === DndZone.MENU_BAR;
    afterFrames(1, () => {
      if (!isOnBar) return shared.announcer.sayAtLast(text, delay);
      // The launcher focuses its own frame when no popup is open any more, so one frame later the
      // tool takes the focus back if it has lost it.
      if (!document.getElementById('apps-menu')?.contains(document.activeElement)) shared.onCollapseAppsMenu();
      afterFrames(1, () => {
        if (!holdsFocus(id)) focusQuietly(id);
        shared.announcer.sayAtLast(text, delay);
      });
    });
  };

  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const { key, shiftKey } = event;
    if (!lifted) {
      // The focus may be on an element inside the tool, so the id is looked up from there
      // outwards.
      const id = (event.target as Element | null)?.closest?.<HTMLElement>('[data-dnd-item-id]')?.dataset.dndItemId;
      if (!id || shared.isDragging || key.toLowerCase() !== 'm' || event.ctrlKey || event.metaKey || event.altKey)
        return;
      // Repeats of M are consumed too, though only the first press lifts.
      consume(event);
      if (!event.repeat) lift(id);
      return;
    }
    if (key === 'Tab') {
      consume(event);
      step(lifted, shiftKey ? -1 : 1);
    } else if (key === 'Escape' || dropKeys.has(key)) {
      consume(event);
      // Ignore repeats, because the key that lifted the tool may still be pressed.
      if (event.repeat) return;
      swallowed.current.add(key);
      if (key === 'Escape') cancel(lifted);
      else drop(lifted);
    }
  });

  // Escape shows why releases matter: the launcher closes the menu when Escape is released with no
  // popup open, so a cancel would close it as well. While a tool is lifted, the release of the M
  // that lifted it is stopped here too.
  const onKeyUp = useEffectEvent((event: KeyboardEvent) => {
    const isKnown = event.key === 'Escape' || dropKeys.has(event.key);
    if (swallowed.current.delete(event.key) || (lifted && isKnown)) consume(event);
  });

  // Registered once. The handlers are effect events, so they still see the state of the latest
  // rendering.
  useEffect(() => {
    // Captured, to handle keys before the tools do.
    document.addEventListener('keydown', onKeyDown, true);
    document.addEventListener('keyup', onKeyUp, true);
    document.addEventListener('pointerdown', cancelByPress, true);
    return () => {
      document.removeEventListener('keydown', onKeyDown, true);
      document.removeEventListener('keyup', onKeyUp, true);
      document.removeEventListener('pointerdown', cancelByPress, true);
    };
  }, []);

  return {
    keyboardLiftedId: lifted,
    focusHint: formatMessage({ id: 'menu.dnd.focusHint', defaultMessage: texts.focusHint }),
    resetKeyboard: reset,
  };
}

function consume(event: KeyboardEvent): void {
  event.preventDefault();
  event.stopPropagation();
}

/**
 * Each call waits for one frame: with a count of 2, the first frame requests another, and `work`
 * runs in that one.
 */
function afterFrames(count: number, work: () => void): void {
  requestAnimationFrame(() => (count > 1 ? afterFrames(count - 1, work) : work()));
}
