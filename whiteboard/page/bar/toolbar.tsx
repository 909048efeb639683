import undo from '@mdi/svg/svg/arrow-u-left-top.svg';
import redo from '@mdi/svg/svg/arrow-u-right-top.svg';
import { Fragment } from 'react';
import { useStore } from 'zustand';
import { VisuallyHidden } from '#design';
import { useFormatter } from '#i18n/whiteboard';
import { isToolVisible, WhiteboardTool, whiteboardTools } from '#whiteboard';
import { useBoard } from '../board/index.ts';
import { BoardButton } from '../controls/index.ts';
import { EquationKeyboard } from '../equations/equation-keyboard.tsx';
import { rowOfTool, toolTable } from '../tools/tool-table.ts';
import { trackPanelStore } from '../tracks/track-panel-store.ts';
import { InsertButton } from './insert-button.tsx';
import { useToolbarKeys } from './use-toolbar-keys.ts';

/** The tools, and above them the settings of the current one. */
export function Toolbar() {
  const { formatMessage } = useFormatter();
  const { board, state } = useBoard(({ editor }) => editor);
  const visibility = useBoard(({ visibility }) => visibility).state;
  // On a low screen the track editor and the settings of a tool would leave hardly anything of the slide.
  const hasTracks = useStore(trackPanelStore, ({ isOpen }) => isOpen);
  const keys = useToolbarKeys();
  // While a text is edited, show the text settings, whatever tool opened it.
  const current = rowOfTool(state.isTextEditing ? WhiteboardTool.AddText : state.tool);
  const Options = current?.Options;
  const { editor } = board.sdk;
  const keepToolButton = (button: HTMLButtonElement | null) => {
    board.toolButton = button ?? undefined;
  };
  return (
    <div className="ToolDock">
      {state.isEquationEditing && <EquationKeyboard />}
      {Options && !hasTracks && !state.isEquationEditing && (
        <section
          className="BoardBar ToolOptions"
          aria-label={formatMessage({ id: current.name })}
          // Keep the focus in the text that is edited.
          onMouseDown={(event) => state.isTextEditing && event.preventDefault()}
        >
          <Options />
        </section>
      )}
      <div {...keys} className="BoardBar Toolbar" role="toolbar" aria-label={formatMessage({ id: 'toolbar.label' })}>
        <BoardButton
          label={formatMessage({ id: 'action.undo' })}
          icon={undo}
          mirrored
          hotkey="Ctrl+Z"
          disabled={!state.canUndo}
          onPress={() => editor.undo()}
        />
        <BoardButton
          label={formatMessage({ id: 'action.redo' })}
          icon={redo}
          mirrored
          hotkey="Ctrl+Y"
          disabled={!state.canRedo}
          onPress={() => editor.redo()}
        />
        <hr />
        {toolTable
          .filter(({ tool }) => isToolVisible(tool, visibility))
          .map(({ tool, name, icon, startsGroup }) => (
            <Fragment key={tool}>
              {startsGroup && <hr />}
              <BoardButton
                ref={tool === current?.tool ? keepToolButton : undefined}
                label={formatMessage({ id: name })}
                icon={icon}
                hotkey={whiteboardTools[tool].keys[0]}
                chosen={tool === current?.tool}
                onPress={() => board.switchTool(tool)}
              />
            </Fragment>
          ))}
        <InsertButton />
      </div>
      {/* The keys of the tools work anywhere on the page, without moving the focus to the tool's button. */}
      <VisuallyHidden role="status">{current && formatMessage({ id: current.name })}</VisuallyHidden>
    </div>
  );
}
