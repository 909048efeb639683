import duplicate from '@mdi/svg/svg/content-duplicate.svg';
import more from '@mdi/svg/svg/dots-horizontal.svg';
import edit from '@mdi/svg/svg/pencil-outline.svg';
import trash from '@mdi/svg/svg/trash-can-outline.svg';
import type { CSSProperties } from 'react';
import { useFormatter } from '#i18n/whiteboard';
import { colorToHex } from '#whiteboard';
import { useBoard } from '../board/index.ts';
import { BoardButton, PopupButton } from '../controls/index.ts';
import { canDoAnything, canPerform, perform, selectionActions } from './action-table.ts';
import { LinkField } from './link-field.tsx';
import { ColorAction, LookMenu } from './look-menu.tsx';
import { useSelectionPlace } from './use-selection-place.ts';

/** The actions for the selection, in a bar beside it. */
export function SelectionBar() {
  const { formatMessage } = useFormatter();
  const { board, state } = useBoard(({ actions }) => actions);
  const place = useSelectionPlace();
  const selected = useBoard(({ editor }) => editor.selectedObjects?.[0]?.uniqueId).state;
  // Sounds and videos already have a bar with controls.
  const hasOwnBar = useBoard(({ multimedia }) => multimedia.activePlayerIds.includes(selected ?? '')).state;
  if (!place || !canDoAnything(state)) return null;
  const { actions } = board.sdk;
  return (
    <div
      className="BoardBar SelectionBar"
      role="toolbar"
      aria-label={formatMessage({ id: 'actions.label' })}
      data-side={place.side}
      style={{ '--x': `${place.x}px`, '--y': `${place.y}px` } as CSSProperties}
    >
      {state.canActivateGraphicObject && !hasOwnBar && (
        <BoardButton
          label={formatMessage({ id: 'action.activateGraphicObject' })}
          icon={edit}
          onPress={() => actions.activateGraphicObject()}
        />
      )}
      <ColorAction name="setFillColor" color={colorToHex(state.setFillColor)} />
      <ColorAction name="setBorderColor" color={colorToHex(state.setBorderColor)} />
      <ColorAction name="setTextColor" color={colorToHex(state.setTextColor)} />
      <LookMenu />
      {state.canDuplicate && (
        <BoardButton
          label={formatMessage({ id: 'action.duplicate' })}
          icon={duplicate}
          onPress={() => actions.duplicate()}
        />
      )}
      {state.canDeleteSelection && (
        <BoardButton
          label={formatMessage({ id: 'action.deleteSelection' })}
          icon={trash}
          onPress={() => actions.deleteSelection()}
        />
      )}
      <PopupButton
        label={formatMessage({ id: 'actions.more' })}
        icon={more}
        align="end"
        popupClassName="ActionsMenu"
        popup={() => <ActionsMenu />}
      />
    </div>
  );
}

function ActionsMenu() {
  const { formatMessage } = useFormatter();
  const { board, state } = useBoard(({ actions }) => actions);
  const { actions } = board.sdk;
  return (
    <>
      {selectionActions.map(({ title, rows, areLabelled, isLeftToRight }) => {
        const possible = rows.filter(({ name }) => canPerform(state, name));
        if (possible.length === 0) return null;
        return (
          <section key={title}>
            <h3>{formatMessage({ id: title })}</h3>
            <div className={isLeftToRight ? 'leftToRight' : undefined}>
              {possible.map(({ name, text, icon, isToggle }) => (
                <BoardButton
                  key={name}
                  label={formatMessage({ id: text })}
                  icon={icon}
                  labelled={areLabelled}
                  chosen={isToggle ? Boolean(state[name as keyof typeof state]) : undefined}
                  onPress={() => perform(board, name)}
                />
              ))}
            </div>
          </section>
        );
      })}
      {state.canSetLink && <LinkField link={state.setLink} onChange={(link) => actions.setLink(link)} />}
    </>
  );
}
