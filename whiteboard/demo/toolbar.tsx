import hand from '@mdi/svg/svg/cursor-default-outline.svg';
import eraser from '@mdi/svg/svg/eraser.svg';
import text from '@mdi/svg/svg/format-text.svg';
import pen from '@mdi/svg/svg/fountain-pen-tip.svg';
import pencil from '@mdi/svg/svg/lead-pencil.svg';
import highlighter from '@mdi/svg/svg/marker.svg';
import note from '@mdi/svg/svg/note-plus-outline.svg';
import redo from '@mdi/svg/svg/redo.svg';
import clear from '@mdi/svg/svg/trash-can-outline.svg';
import undo from '@mdi/svg/svg/undo.svg';
import type { CSSProperties, ReactNode } from 'react';
import type { ActionsState, EditorState, ToolConfigurationState, WhiteboardSDK } from '../index.ts';
import { WhiteboardTool } from '../index.ts';

const sizes = { 'Extra small': 2, Small: 4, Medium: 8, Large: 16 };

export const inks = {
  Black: '#000000',
  Red: '#eb5f61',
  Orange: '#fe8968',
  Green: '#66a500',
  Blue: '#3c85e2',
  Purple: '#9955c6',
};
const markers = {
  Pink: '#ff41d5',
  Orange: '#ff851b',
  Yellow: '#f9ff08',
  Green: '#67e900',
  Blue: '#01d1ff',
  Purple: '#cc00ff',
};

/** Each tool with its settings in the tool configuration. */
const tools = [
  { name: 'Select', icon: hand, tool: WhiteboardTool.Hand, setting: undefined, colors: undefined },
  { name: 'Pen', icon: pen, tool: WhiteboardTool.Pen, setting: 'pen', colors: inks },
  { name: 'Pencil', icon: pencil, tool: WhiteboardTool.Pencil, setting: 'pencil', colors: inks },
  { name: 'Highlighter', icon: highlighter, tool: WhiteboardTool.Highlighter, setting: 'highlighter', colors: markers },
  { name: 'Eraser', icon: eraser, tool: WhiteboardTool.LocalEraser, setting: 'eraser', colors: undefined },
  { name: 'Text', icon: text, tool: WhiteboardTool.AddText, setting: undefined, colors: undefined },
] as const;

interface ToolbarProps {
  sdk: WhiteboardSDK;
  editor: EditorState;
  actions: ActionsState;
  toolConfig: ToolConfigurationState;
}

export function Toolbar({ sdk, editor, actions, toolConfig }: ToolbarProps) {
  const current = tools.find(({ tool }) => tool === editor.tool) ?? tools[1];
  const thickness = current.setting && toolConfig[`${current.setting}Thickness`];
  const color = current.colors && toolConfig[`${current.setting}ColorHex`];
  const setSize = (size: number) => current.setting && sdk.toolConfig[`set${current.name}Thickness`](size);
  const setColor = (hex: string) => current.colors && sdk.toolConfig[`set${current.name}ColorHex`](hex);
  return (
    <div className="toolbar" role="toolbar" aria-label="Drawing tools">
      <Choices label="Tool">
        {tools.map(({ name, icon, tool }) => (
          <Choice key={name} name={name} isChosen={tool === current.tool} choose={() => sdk.editor.setTool(tool)}>
            <Icon source={icon} />
          </Choice>
        ))}
      </Choices>
      {current.setting && (
        <Choices label="Size">
          {Object.entries(sizes).map(([name, size]) => (
            <Choice key={name} name={name} isChosen={size === thickness} choose={() => setSize(size)}>
              <span className="size" style={{ width: 4 + 1.25 * size, height: 4 + 1.25 * size }} />
            </Choice>
          ))}
        </Choices>
      )}
      {current.colors && (
        <Choices label="Colour" className="colors">
          {Object.entries(current.colors).map(([name, hex]) => (
            <Choice key={name} name={name} isChosen={hex === color} choose={() => setColor(hex)}>
              <span className="color" style={{ background: hex }} />
            </Choice>
          ))}
        </Choices>
      )}
      <div className="group">
        <Button
          name="Sticky note"
          icon={note}
          isEnabled
          press={() => sdk.import.insertStickyNote({ shouldActivate: true })}
        />
        <Button name="Undo" icon={undo} isEnabled={editor.canUndo} press={() => sdk.editor.undo()} />
        <Button name="Redo" icon={redo} isEnabled={editor.canRedo} press={() => sdk.editor.redo()} />
        <Button
          name="Clear"
          icon={clear}
          isEnabled={actions.canDeleteDrawings}
          press={() => sdk.actions.deleteDrawings()}
        />
      </div>
    </div>
  );
}

export function Choices({
  label,
  className = '',
  children,
}: {
  label: string;
  className?: string;
  children: ReactNode;
}) {
  return (
    <div className={`group ${className}`} role="radiogroup" aria-label={label}>
      {children}
    </div>
  );
}

interface ChoiceProps {
  name: string;
  isChosen: boolean;
  choose: () => void;
  children: ReactNode;
}

export function Choice({ name, isChosen, choose, children }: ChoiceProps) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a radio button can't hold a picture
    <button type="button" role="radio" aria-checked={isChosen} aria-label={name} title={name} onClick={choose}>
      {children}
    </button>
  );
}

interface ButtonProps {
  name: string;
  icon: string;
  isEnabled: boolean;
  press: () => void;
}

function Button({ name, icon, isEnabled, press }: ButtonProps) {
  return (
    <button type="button" aria-label={name} title={name} disabled={!isEnabled} onClick={press}>
      <Icon source={icon} />
    </button>
  );
}

export function Icon({ source }: { source: string }) {
  return <span className="icon" style={{ '--icon': `url("${source}")` } as CSSProperties} />;
}
