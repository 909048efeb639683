import { useFormatter } from '#i18n/widgets/dice';
import { WidgetControlBar, type WidgetControlBarProps } from '#widgets/ui';

export interface DiceControlBarProps
  extends Pick<
    WidgetControlBarProps,
    'showSettings' | 'offsetForSettings' | 'containerRef' | 'settingsButtonRef' | 'onOpenSettings'
  > {
  showResults: boolean;
  isRolling: boolean;
  onToggleResults: () => void;
  onRoll: () => void;
}

export function DiceControlBar({ showResults, isRolling, onToggleResults, onRoll, ...bar }: DiceControlBarProps) {
  const { formatMessage } = useFormatter();
  return (
    <WidgetControlBar
      {...bar}
      isVisible={showResults}
      isBusy={isRolling}
      toggleVisibilityAriaLabel={formatMessage({
        id: showResults ? 'dice.control.hideResults' : 'dice.control.showResults',
      })}
      primaryActionLabel={formatMessage({ id: 'dice.control.roll' })}
      settingsAriaLabel={formatMessage({ id: 'settings.title' })}
      primaryButtonClassName="control-bar-roll"
      onToggleVisibility={onToggleResults}
      onPrimaryAction={onRoll}
    />
  );
}
