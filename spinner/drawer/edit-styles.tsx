import { useFormatter } from '#i18n/spinner';
import { ThemeSwatches } from '#webcommon';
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

  return (
    <ThemeSwatches
      title={formatter.formatMessage({ id: 'editStyles.colors' })}
      themes={getColorThemes(formatter)}
      chosenId={style.id}
      idOf={themeSwatchId}
      imageIdOf={(position) => `popover-style-${position}`}
      onChoose={setSelectedTheme}
    />
  );
}
