import { type MouseEventHandler, type Ref, useLayoutEffect, useRef } from 'react';
import { classes } from '#design';
import { IconSettings, IconVisibility, IconVisibilityOff } from './icons.tsx';
import './control-bar.css';

export interface WidgetControlBarProps {
  /** The widget's values or results are shown. */
  isVisible: boolean;
  showSettings: boolean;
  /** Disables all buttons. */
  isBusy: boolean;
  /** The settings stand beside the scene, so the bar makes room. */
  offsetForSettings: boolean;
  toggleVisibilityAriaLabel: string;
  primaryActionLabel: string;
  primaryButtonClassName?: string;
  containerRef?: Ref<HTMLDivElement>;
  /** Where the focus goes back to when the settings close. */
  settingsButtonRef?: Ref<HTMLButtonElement>;
  onToggleVisibility: () => void;
  onPrimaryAction: () => void;
  onOpenSettings: () => void;
}

/** The three buttons below a widget's scene: show or hide the values, the widget's own action, the settings. */
export function WidgetControlBar({
  isVisible,
  showSettings,
  isBusy,
  offsetForSettings,
  toggleVisibilityAriaLabel,
  primaryActionLabel,
  primaryButtonClassName,
  containerRef,
  settingsButtonRef,
  onToggleVisibility,
  onPrimaryAction,
  onOpenSettings,
}: WidgetControlBarProps) {
  const primaryButton = useFocusAfter(isBusy);
  const covered = showSettings && !offsetForSettings;
  const button = (onClick: () => void) => ({
    type: 'button' as const,
    disabled: isBusy,
    tabIndex: covered ? -1 : 0,
    onClick: (() => onClick()) satisfies MouseEventHandler,
  });
  return (
    <div ref={containerRef} className={classes('control-bar', offsetForSettings && 'settings-open')}>
      <button {...button(onToggleVisibility)} className="interactive-icon-white" aria-label={toggleVisibilityAriaLabel}>
        {isVisible ? <IconVisibilityOff /> : <IconVisibility />}
      </button>
      <button
        {...button(onPrimaryAction)}
        ref={primaryButton}
        className={classes('tavlo-primary-white-filled', 'control-bar-primary-action', primaryButtonClassName)}
      >
        {primaryActionLabel}
      </button>
      <button
        {...button(onOpenSettings)}
        ref={settingsButtonRef}
        className="interactive-icon-white"
        aria-label="Settings"
      >
        <IconSettings />
      </button>
    </div>
  );
}

/** A disabled button loses the focus: it gets it back afterwards, unless something else has it by then. */
function useFocusAfter(isBusy: boolean) {
  const button = useRef<HTMLButtonElement>(null);
  const hadFocus = useRef(false);
  useLayoutEffect(() => {
    if (isBusy) {
      hadFocus.current = document.activeElement === button.current;
    } else if (hadFocus.current) {
      hadFocus.current = false;
      if (document.activeElement === document.body) button.current?.focus();
    }
  }, [isBusy]);
  return button;
}
