import more from '@mdi/svg/svg/chevron-up.svg';
import alignCenter from '@mdi/svg/svg/format-align-center.svg';
import alignJustified from '@mdi/svg/svg/format-align-justify.svg';
import alignLeft from '@mdi/svg/svg/format-align-left.svg';
import alignRight from '@mdi/svg/svg/format-align-right.svg';
import bold from '@mdi/svg/svg/format-bold.svg';
import italic from '@mdi/svg/svg/format-italic.svg';
import strikethrough from '@mdi/svg/svg/format-strikethrough-variant.svg';
import subscript from '@mdi/svg/svg/format-subscript.svg';
import superscript from '@mdi/svg/svg/format-superscript.svg';
import underline from '@mdi/svg/svg/format-underline.svg';
import border from '@mdi/svg/svg/square-outline.svg';
import paper from '@mdi/svg/svg/text-box.svg';
import { useFormatter } from '#i18n/whiteboard';
import { TextAlignment } from '#whiteboard';
import { useBoard } from '../board/index.ts';
import { BoardButton, Choices, ColorChoices, Glyph, PopupButton } from '../controls/index.ts';
import { papers } from '../slides/backgrounds.ts';
import { inks } from './inks.ts';

/** The fonts to choose from. Characters that a font lacks are taken from another one. */
const fonts: readonly (readonly [font: string, name: string])[] = [
  ['NotoSans', 'Noto Sans'],
  ['OpenSans', 'Open Sans'],
  ['Lato', 'Lato'],
  ['Roboto', 'Roboto'],
  ['Exo', 'Exo'],
  ['OpenDyslexic', 'OpenDyslexic'],
  ['Marvel', 'Marvel'],
  ['FrederickatheGreat', 'Fredericka the Great'],
  ['GreatVibes', 'Great Vibes'],
  ['Tangerine', 'Tangerine'],
];

const sizes = [12, 18, 24, 32, 48, 64, 96];

const styles = [
  { id: 'text.bold', icon: bold, is: 'isBold', set: 'setBold' },
  { id: 'text.italic', icon: italic, is: 'isItalics', set: 'setItalics' },
  { id: 'text.underline', icon: underline, is: 'isUnderline', set: 'setUnderline' },
] as const;

const rareStyles = [
  { id: 'text.strikethrough', icon: strikethrough, is: 'isStrikethrough', set: 'setStrikethrough' },
  { id: 'text.superscript', icon: superscript, is: 'isSuperscript', set: 'setSuperscript' },
  { id: 'text.subscript', icon: subscript, is: 'isSubscript', set: 'setSubscript' },
  { id: 'text.border', icon: border, is: 'isBorder', set: 'setBorder' },
] as const;

const alignments = [
  [TextAlignment.Left, 'text.left', alignLeft],
  [TextAlignment.Center, 'text.center', alignCenter],
  [TextAlignment.Right, 'text.right', alignRight],
  [TextAlignment.Justified, 'text.justified', alignJustified],
] as const;

/** The format of the text. The focus stays in the text while the teacher uses these controls. */
export function TextOptions() {
  const { formatMessage } = useFormatter();
  const { board, state } = useBoard(({ textEditor }) => textEditor);
  const { textEditor } = board.sdk;
  return (
    <>
      <div className="OptionGroup">
        <PopupButton
          label={formatMessage({ id: 'text.font' })}
          className="FontName"
          popupClassName="FontMenu"
          popup={(close) =>
            fonts.map(([font, name]) => (
              <BoardButton
                key={font}
                label={name}
                labelled
                chosen={font === state.font}
                style={{ fontFamily: `"${font}", var(--tavlo-font)` }}
                onPress={() => {
                  board.setText((editor) => editor.setFont(font));
                  close();
                }}
              />
            ))
          }
        >
          <span style={{ fontFamily: `"${state.font}", var(--tavlo-font)` }}>
            {fonts.find(([font]) => font === state.font)?.[1] ?? formatMessage({ id: 'text.font' })}
          </span>
        </PopupButton>
        <PopupButton
          label={formatMessage({ id: 'text.size' })}
          popupClassName="FontMenu"
          popup={(close) =>
            sizes.map((size) => (
              <BoardButton
                key={size}
                label={String(size)}
                labelled
                chosen={size === state.size}
                onPress={() => {
                  board.setText((editor) => editor.setSize(size));
                  close();
                }}
              />
            ))
          }
        >
          {Math.round(state.size)}
        </PopupButton>
      </div>
      <div className="OptionGroup">
        {styles.map(({ id, icon, is, set }) => (
          <BoardButton
            key={id}
            label={formatMessage({ id })}
            icon={icon}
            chosen={state[is]}
            className="small"
            onPress={() => textEditor[set](!state[is])}
          />
        ))}
        <PopupButton
          label={formatMessage({ id: 'actions.more' })}
          icon={more}
          className="small"
          popup={() => (
            <>
              <div className="OptionGroup">
                {rareStyles.map(({ id, icon, is, set }) => (
                  <BoardButton
                    key={id}
                    label={formatMessage({ id })}
                    icon={icon}
                    chosen={state[is]}
                    onPress={() => textEditor[set](!state[is])}
                  />
                ))}
              </div>
              <Choices
                className="leftToRight"
                label={formatMessage({ id: 'actions.align' })}
                value={state.alignment}
                choices={alignments.map(([value, id, icon]) => ({
                  value,
                  label: formatMessage({ id }),
                  picture: <Glyph source={icon} />,
                }))}
                onChoose={(alignment) => textEditor.setAlignment(alignment)}
              />
            </>
          )}
        />
      </div>
      <PopupButton
        label={formatMessage({ id: 'text.paper' })}
        icon={paper}
        align="end"
        popup={() => (
          <ColorChoices
            label={formatMessage({ id: 'text.paper' })}
            colors={papers}
            value={state.backgroundColorHex}
            none={formatMessage({ id: 'color.none' })}
            onChoose={(color) => textEditor.setBackgroundColorHex(color)}
          />
        )}
      />
      <ColorChoices
        label={formatMessage({ id: 'action.setTextColor' })}
        colors={inks}
        value={state.textColorHex}
        onChoose={(color) => board.setText((editor) => editor.setTextColorHex(color))}
      />
    </>
  );
}
