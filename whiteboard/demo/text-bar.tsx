import center from '@mdi/svg/svg/format-align-center.svg';
import left from '@mdi/svg/svg/format-align-left.svg';
import right from '@mdi/svg/svg/format-align-right.svg';
import bold from '@mdi/svg/svg/format-bold.svg';
import smaller from '@mdi/svg/svg/format-font-size-decrease.svg';
import bigger from '@mdi/svg/svg/format-font-size-increase.svg';
import italics from '@mdi/svg/svg/format-italic.svg';
import strikethrough from '@mdi/svg/svg/format-strikethrough.svg';
import subscript from '@mdi/svg/svg/format-subscript.svg';
import superscript from '@mdi/svg/svg/format-superscript.svg';
import underline from '@mdi/svg/svg/format-underline.svg';
import type { TextEditorState, WhiteboardSDK } from '../index.ts';
import { TextAlignment } from '../index.ts';
import { Choice, Choices, Icon, inks } from './toolbar.tsx';

const styles = [
  ['Bold', bold],
  ['Italics', italics],
  ['Underline', underline],
  ['Strikethrough', strikethrough],
  ['Superscript', superscript],
  ['Subscript', subscript],
] as const;

const alignments = [
  ['Left', left],
  ['Center', center],
  ['Right', right],
] as const;

/** The format of the text that is edited. */
export function TextBar({ sdk, state }: { sdk: WhiteboardSDK; state: TextEditorState }) {
  const { textEditor } = sdk;
  return (
    <div className="toolbar text-bar" role="toolbar" aria-label="Text">
      <div className="group">
        {styles.map(([name, icon]) => (
          <button
            type="button"
            key={name}
            aria-label={name}
            title={name}
            aria-pressed={state[`is${name}`]}
            onClick={() => textEditor[`set${name}`](!state[`is${name}`])}
          >
            <Icon source={icon} />
          </button>
        ))}
        <button
          type="button"
          title="Smaller"
          aria-label="Smaller"
          onClick={() => textEditor.setSize(state.size / 1.25)}
        >
          <Icon source={smaller} />
        </button>
        <button type="button" title="Bigger" aria-label="Bigger" onClick={() => textEditor.setSize(state.size * 1.25)}>
          <Icon source={bigger} />
        </button>
      </div>
      <Choices label="Alignment">
        {alignments.map(([name, icon]) => (
          <Choice
            key={name}
            name={name}
            isChosen={state.alignment === TextAlignment[name]}
            choose={() => textEditor.setAlignment(TextAlignment[name])}
          >
            <Icon source={icon} />
          </Choice>
        ))}
      </Choices>
      <Choices label="Text colour" className="colors">
        {Object.entries(inks).map(([name, hex]) => (
          <Choice
            key={name}
            name={name}
            isChosen={hex === state.textColorHex}
            choose={() => textEditor.setTextColorHex(hex)}
          >
            <span className="color" style={{ background: hex }} />
          </Choice>
        ))}
      </Choices>
    </div>
  );
}
