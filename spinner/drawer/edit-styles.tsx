import { TavloTooltip, TavloTypography } from '#design';
import { useFormatter } from '#i18n/spinner';
import { themeSwatchId } from '../element-id.ts';
import { type ColorTheme, colored, getColorThemes, selectedList } from '../model/index.ts';
import { useSpinnerApp, useSpinnerState } from '../spinner-context.ts';

export function EditStyles() {
  const formatter = useFormatter();
  const { spinner } = useSpinnerApp();
  const { style } = useSpinnerState((state) => selectedList(state)!);

  function setSelectedTheme(theme: ColorTheme): void {
    spinner.changeSelected((list) => ({ ...list, style: theme, list_value: colored(list.list_value, theme.id) }));
    spinner.telemetry.send('themeSelected', { colorSelected: theme.name ?? '' });
  }

  const title = formatter.formatMessage({ id: 'editStyles.colors' });
  return (
    <div className="settings-rows">
      <TavloTypography variant="body">{title}</TavloTypography>
      <div role="radiogroup" aria-label={title} className="theme-swatches">
        {getColorThemes(formatter).map((theme, index) => (
          <TavloTooltip key={theme.id} title={theme.name} placement="bottom" trigger="hover">
            {/* biome-ignore lint/a11y/useSemanticElements: the swatch is a picture */}
            <button
              type="button"
              role="radio"
              aria-checked={theme.id === style.id}
              aria-label={theme.name}
              id={themeSwatchId(index)}
              data-testid={themeSwatchId(index)}
              className="theme-swatch"
              onClick={() => setSelectedTheme(theme)}
            >
              <img id={`popover-style-${index}`} data-testid={`popover-style-${index}`} src={theme.image} alt="" />
            </button>
          </TavloTooltip>
        ))}
      </div>
    </div>
  );
}
