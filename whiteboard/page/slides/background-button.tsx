import wallpaper from '@mdi/svg/svg/wallpaper.svg';
import { useEffect } from 'react';
import { useRtl } from '#design';
import { useFormatter } from '#i18n/whiteboard';
import { BackgroundPattern, hexToColor, type SlideBackground } from '#whiteboard';
import { useBoard } from '../board/index.ts';
import { Choices, ColorChoices, PopupButton } from '../controls/index.ts';
import { marginColor, papers, patternColorOn, patternPicture, patterns } from './backgrounds.ts';

export function BackgroundButton({ slides }: { slides: readonly string[] }) {
  const { formatMessage } = useFormatter();
  const { board, state } = useBoard((state) => state.slides);
  return (
    <PopupButton
      label={formatMessage({ id: 'background.label' })}
      icon={wallpaper}
      disabled={!state.canChangeBackground}
      align="start"
      popupClassName="BackgroundMenu"
      popup={() => (
        <BackgroundMenu
          background={state.currentSlideBackground}
          onChange={(change) => {
            const endStep = board.sdk.editor.joinSteps();
            for (const id of slides) {
              const background = board.sdk.slides.getBackgroundFor(id);
              if (background) board.sdk.slides.changeBackground([id], change(background));
            }
            endStep();
          }}
        />
      )}
    />
  );
}

interface BackgroundMenuProps {
  background: SlideBackground;
  /** The change is applied to each slide's own background. */
  onChange: (change: (background: SlideBackground) => SlideBackground) => void;
}

function BackgroundMenu({ background, onChange }: BackgroundMenuProps) {
  const { formatMessage } = useFormatter();
  const { board } = useBoard(() => undefined);
  const { isRTL } = useRtl();
  const { renderer } = board.sdk;
  // Choosing a colour in the picker shows a preview, which must end with it.
  useEffect(() => () => renderer.endPreviewingBackground(), [renderer]);

  const changeColor = (backgroundColorHex: string) => {
    const patternColorHex = patternColorOn(backgroundColorHex);
    onChange((background) => ({
      ...background,
      backgroundColorHex,
      backgroundColor: hexToColor(backgroundColorHex),
      patternColorHex,
      patternColor: hexToColor(patternColorHex),
    }));
  };
  const changePattern = (pattern: SlideBackground['pattern']) => {
    const hasMargin = pattern === BackgroundPattern.VerticalLines;
    onChange((background) => {
      const patternColorHex = patternColorOn(background.backgroundColorHex);
      return {
        ...background,
        pattern,
        patternColorHex,
        patternColor: hexToColor(patternColorHex),
        patternSecondaryColor: hasMargin ? hexToColor(marginColor) : undefined,
        isMarginAtRight: hasMargin && isRTL,
      };
    });
  };
  return (
    <>
      <ColorChoices
        label={formatMessage({ id: 'background.color' })}
        colors={papers}
        value={background.backgroundColorHex}
        onChoose={changeColor}
      />
      <Choices
        className="grid"
        label={formatMessage({ id: 'background.pattern' })}
        value={background.pattern}
        choices={patterns.map(({ pattern, name }) => ({
          value: pattern,
          label: formatMessage({ id: name }),
          picture: <span className="PatternPicture" style={{ backgroundImage: patternPicture(pattern) }} />,
        }))}
        onChoose={changePattern}
      />
    </>
  );
}
