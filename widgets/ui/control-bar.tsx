import { type Ref, useEffect, useRef } from 'react';
import { classes } from '#design';
import { IconSettings, IconVisibility, IconVisibilityOff } from './icons.tsx';
import './control-bar.css';

export interface WidgetControlBarProps {
  /** Whether the widget's values or results are shown. */
  isVisible: boolean;
  showSettings: boolean;
  /** Disables all buttons. */
  isBusy: boolean;
  /** Makes room for the settings beside the scene. */
  offsetForSettings: boolean;
  toggleVisibilityAriaLabel: string;
  primaryActionLabel: string;
  settingsAriaLabel: string;
  primaryButtonClassName?: string;
  containerRef?: Ref<HTMLDivElement>;
  /** Gets the focus when the settings close. */
  settingsButtonRef?: Ref<HTMLButtonElement>;
  onToggleVisibility: () => void;
  onPrimaryAction: () => void;
  onOpenSettings: () => void;
}

/** The three buttons below a widget's scene: show or hide the values, the main action, and the settings. */
export function WidgetControlBar({
  isVisible,
  showSettings,
  isBusy,
  offsetForSettings,
  toggleVisibilityAriaLabel,
  primaryActionLabel,
  settingsAriaLabel,
  primaryButtonClassName,
  containerRef,
  settingsButtonRef,
  onToggleVisibility,
  onPrimaryAction,
  onOpenSettings,
}: WidgetControlBarProps) {
  const covered = showSettings && !offsetForSettings;
  const primaryButton = useRef<HTMLButtonElement>(null);
  const wasPressed = useRef(false);
  // A disabled button loses the focus. Focus it again when it is enabled, unless another element has the focus by then.
  useEffect(() => {
    if (isBusy || !wasPressed.current) return;
    wasPressed.current = false;
    if (document.hasFocus() && document.activeElement === document.body) {
      primaryButton.current?.focus({ preventScroll: true });
    }
  }, [isBusy]);
  const button = (onClick: () => void) => ({
    type: 'button' as const,
    disabled: isBusy,
    tabIndex: covered ? -1 : 0,
    onClick: () => onClick(),
  });
  return (
    <div ref={containerRef} className={classes('control-bar', offsetForSettings && 'settings-open')}>
      <button {...button(onToggleVisibility)} className="interactive-icon-white" aria-label={toggleVisibilityAriaLabel}>
        {isVisible ? <IconVisibilityOff /> : <IconVisibility />}
      </button>
      <button
        {...button(() => {
          wasPressed.current = true;
          onPrimaryAction();
        })}
        ref={primaryButton}
        className={classes('tavlo-primary-white-filled', 'control-bar-primary-action', primaryButtonClassName)}
      >
        {primaryActionLabel}
      </button>
      <button
        {...button(onOpenSettings)}
        ref={settingsButtonRef}
        className="interactive-icon-white"
        aria-label={settingsAriaLabel}
      >
        <IconSettings />
      </button>
    </div>
  );
}
