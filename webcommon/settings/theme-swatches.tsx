/*
 * Renders a titled radio group of picture buttons, one for each entry of `themes`. The parent owns
 * the choice: a click only passes the theme and its position to `onChoose`, and the checked state
 * moves once a new `chosenId` arrives.
 */
import { isTouchDevice, TavloTooltip, TavloTypography } from '#design';
import './settings.css';

interface Theme {
  id: string;
  /**
   * Names the button for screen readers, because the image has an empty `alt`.
   */
  name?: string;
  image?: string;
}

interface Props<Choice extends Theme> {
  title: string;
  themes: readonly Choice[];
  /**
   * If no theme has this id, no swatch is checked.
   */
  chosenId: string;
  /**
   * Gives the button's DOM id, which is its test id, too. Positions count from 0.
   */
  idOf: (position: number) => string;
  imageIdOf?: (position: number) => string;
  /**
   * Also called for a click on the theme that is already chosen.
   */
  onChoose: (theme: Choice, position: number) => void;
}

/** The colour themes of an app, each as a picture with its name. */
export function ThemeSwatches<Choice extends Theme>({
  title,
  themes,
  chosenId,
  idOf,
  imageIdOf,
  onChoose,
}: Props<Choice>) {
  return (
    <div className="settings-rows">
      <TavloTypography variant="body">{title}</TavloTypography>
      <div role="radiogroup" aria-label={title} className="theme-swatches">
        {themes.map((theme, position) => (
          // On a touch device the tooltip would cover the swatch.
          <TavloTooltip
            key={theme.id}
            title={isTouchDevice() ? undefined : theme.name}
            placement="bottom"
            trigger="hover"
          >
            {/* biome-ignore lint/a11y/useSemanticElements: the swatch is a picture */}
            <button
              type="button"
              role="radio"
              aria-checked={theme.id === chosenId}
              aria-label={theme.name}
              id={idOf(position)}
              data-testid={idOf(position)}
              className="theme-swatch"
              onClick={() => onChoose(theme, position)}
            >
              <img id={imageIdOf?.(position)} data-testid={imageIdOf?.(position)} src={theme.image} alt="" />
            </button>
          </TavloTooltip>
        ))}
      </div>
    </div>
  );
}
