import { useFormatter } from '#i18n/timer';
import { ThemeSwatches } from '#webcommon';
import { themeSwatchId } from '../element-id.ts';
import { getTimerThemes, storedThemes } from '../settings/index.ts';
import { useTimerApp, useTimerState } from '../timer-context.ts';

export function StylesTab() {
  const formatter = useFormatter();
  const { timer } = useTimerApp();
  const { id } = useTimerState(({ theme }) => theme);
  return (
    <ThemeSwatches
      title={formatter.formatMessage({ id: 'settings.styles' })}
      themes={getTimerThemes(formatter)}
      chosenId={id}
      idOf={themeSwatchId}
      onChoose={(_, position) => timer.applySettingChange({ theme: storedThemes[position]! })}
    />
  );
}
