import { type KeyboardEvent, type ReactNode, useEffect, useId, useRef } from 'react';
import { classes, FOCUSABLE } from '#design';
import { IconClose } from './icons.tsx';
import './settings-panel.css';

export interface SettingsPanelProps {
  isOpen: boolean;
  /** Shows the panel beside the scene. Otherwise it covers the window. */
  isWide: boolean;
  title?: string;
  closeLabel?: string;
  /** Called when the panel should close. Unless `restoreFocus` is false, the focus returns to the settings button. */
  onClose: (restoreFocus?: boolean) => void;
  blurActiveElementWithin: (container: Element | null) => boolean;
  children?: ReactNode;
}

/** A widget's settings. The panel stays in the page while it is closed, so that it can slide in. */
export function SettingsPanel({
  isOpen,
  isWide,
  title = 'Settings',
  closeLabel = 'Close settings',
  onClose,
  blurActiveElementWithin,
  children,
}: SettingsPanelProps) {
  const panel = useRef<HTMLDivElement>(null);
  const titleId = useId();

  useEffect(() => {
    if (isOpen) focusableIn(panel.current)[0]?.focus();
  }, [isOpen]);

  const handleKey = (event: KeyboardEvent) => {
    if (!isOpen) return;
    if (event.key === 'Escape') {
      event.preventDefault();
      event.stopPropagation();
      blurActiveElementWithin(panel.current);
      onClose(false);
    } else if (event.key === 'Tab' && !isWide) {
      wrapFocus(event, focusableIn(panel.current));
    }
  };

  return (
    <div
      ref={panel}
      className={classes('settings-panel', isWide ? 'is-wide' : 'is-narrow', isOpen && 'is-open')}
      role="dialog"
      aria-labelledby={titleId}
      aria-modal={isWide ? undefined : true}
      aria-hidden={!isOpen}
      onKeyDown={handleKey}
    >
      <div className="settings-panel-header">
        <h2 id={titleId} className="settings-panel-title">
          {title}
        </h2>
        <button type="button" className="settings-panel-close-btn" aria-label={closeLabel} onClick={() => onClose()}>
          <IconClose />
        </button>
      </div>
      <div className="settings-panel-body">{children}</div>
    </div>
  );
}

/** Tab wraps around in a panel that covers the page. */
function wrapFocus(event: KeyboardEvent, elements: HTMLElement[]): void {
  const [from, to] = event.shiftKey ? [elements[0], elements.at(-1)] : [elements.at(-1), elements[0]];
  if (!from || document.activeElement !== from) return;
  event.preventDefault();
  to?.focus();
}

function focusableIn(panel: HTMLElement | null): HTMLElement[] {
  const found = panel?.querySelectorAll<HTMLElement>(FOCUSABLE) ?? [];
  return [...found].filter((element) => element.tabIndex >= 0 && !element.matches(':disabled'));
}
