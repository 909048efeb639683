import alignMidX from '@mdi/svg/svg/align-horizontal-center.svg';
import alignMinX from '@mdi/svg/svg/align-horizontal-left.svg';
import alignMaxX from '@mdi/svg/svg/align-horizontal-right.svg';
import alignMaxY from '@mdi/svg/svg/align-vertical-bottom.svg';
import alignMidY from '@mdi/svg/svg/align-vertical-center.svg';
import alignMinY from '@mdi/svg/svg/align-vertical-top.svg';
import bringForward from '@mdi/svg/svg/arrange-bring-forward.svg';
import bringToFront from '@mdi/svg/svg/arrange-bring-to-front.svg';
import bringBackward from '@mdi/svg/svg/arrange-send-backward.svg';
import bringToBack from '@mdi/svg/svg/arrange-send-to-back.svg';
import lockScale from '@mdi/svg/svg/arrow-expand.svg';
import lockHorizontal from '@mdi/svg/svg/arrow-left-right.svg';
import lockVertical from '@mdi/svg/svg/arrow-up-down.svg';
import shadow from '@mdi/svg/svg/box-shadow.svg';
import dragACopy from '@mdi/svg/svg/checkbox-multiple-blank-outline.svg';
import copy from '@mdi/svg/svg/content-copy.svg';
import cut from '@mdi/svg/svg/content-cut.svg';
import flipHorizontally from '@mdi/svg/svg/flip-horizontal.svg';
import flipVertically from '@mdi/svg/svg/flip-vertical.svg';
import group from '@mdi/svg/svg/group.svg';
import background from '@mdi/svg/svg/layers-outline.svg';
import lock from '@mdi/svg/svg/lock-outline.svg';
import lockRotation from '@mdi/svg/svg/lock-reset.svg';
import straighten from '@mdi/svg/svg/phone-rotate-landscape.svg';
import rotateLeft from '@mdi/svg/svg/rotate-left.svg';
import rotateRight from '@mdi/svg/svg/rotate-right.svg';
import ungroup from '@mdi/svg/svg/ungroup.svg';
import type { WhiteboardMessageId } from '#i18n/whiteboard';
import type { ActionsModule, ActionsState } from '#whiteboard';
import type { Board } from '../board/board.ts';
import { pasteOnBoard } from './paste-on-board.ts';

export interface ActionRow {
  name: (keyof ActionsModule | 'cut') & keyof typeof icons;
  text: WhiteboardMessageId;
  icon: string;
  /** Whether the action switches the state's field of the same name on or off. */
  isToggle?: boolean;
}

const icons = {
  copy,
  cut,
  dragACopy,
  bringToFront,
  bringForward,
  bringBackward,
  bringToBack,
  group,
  ungroup,
  alignMinX,
  alignMidX,
  alignMaxX,
  alignMinY,
  alignMidY,
  alignMaxY,
  rotateLeft,
  rotateRight,
  straighten,
  flipHorizontally,
  flipVertically,
  toggleLockTransformation: lock,
  toggleLockRotation: lockRotation,
  toggleLockScale: lockScale,
  toggleLockHorizontal: lockHorizontal,
  toggleLockVertical: lockVertical,
  toggleRotationSnapping: straighten,
  toggleShadowVisibility: shadow,
  toggleBackground: background,
};

function row(name: ActionRow['name']): ActionRow {
  const isToggle = name.startsWith('toggle') || name === 'dragACopy';
  return { name, text: `action.${name}`, icon: icons[name], isToggle };
}

export interface ActionGroup {
  title: WhiteboardMessageId;
  rows: readonly ActionRow[];
  /** Shows the names, because no icon would be clear. */
  areLabelled?: boolean;
  /** Keeps the order in languages that are written from right to left, because the icons show sides of the board. */
  isLeftToRight?: boolean;
}

/** The menu of a selection. It shows only the actions that are possible now. */
export const selectionActions: readonly ActionGroup[] = [
  {
    title: 'actions.order',
    rows: [row('bringToFront'), row('bringForward'), row('bringBackward'), row('bringToBack')],
  },
  { title: 'actions.group', rows: [row('group'), row('ungroup')] },
  { title: 'action.copy', rows: [row('copy'), row('cut'), row('dragACopy')] },
  {
    title: 'actions.align',
    isLeftToRight: true,
    rows: [row('alignMinX'), row('alignMidX'), row('alignMaxX'), row('alignMinY'), row('alignMidY'), row('alignMaxY')],
  },
  {
    title: 'actions.turn',
    rows: [row('rotateLeft'), row('rotateRight'), row('straighten'), row('flipHorizontally'), row('flipVertically')],
  },
  {
    title: 'actions.lock',
    areLabelled: true,
    rows: [
      row('toggleLockTransformation'),
      row('toggleLockRotation'),
      row('toggleLockScale'),
      row('toggleLockHorizontal'),
      row('toggleLockVertical'),
      row('toggleRotationSnapping'),
    ],
  },
  { title: 'actions.look', areLabelled: true, rows: [row('toggleShadowVisibility'), row('toggleBackground')] },
];

export function canPerform(state: ActionsState, name: ActionRow['name']): boolean {
  if (name === 'cut') return state.canCopy && state.canDeleteSelection;
  return state[`can${name[0]!.toUpperCase()}${name.slice(1)}` as 'canCopy'];
}

/** Copies and pastes by the system's clipboard, which other programs use too. */
export function perform(board: Board, name: keyof ActionsModule | 'cut'): void {
  const { clipboard, actions } = board.sdk;
  if (name === 'paste') void pasteOnBoard(board);
  else if (name === 'copy' || name === 'cut') void clipboard[name]();
  else (actions[name] as () => void)();
}

export function canDoAnything(state: ActionsState): boolean {
  return (
    state.canDeleteSelection || selectionActions.some(({ rows }) => rows.some(({ name }) => canPerform(state, name)))
  );
}
