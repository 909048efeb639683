import IconButton from '@mui/material/IconButton';
import Tab from '@mui/material/Tab';
import Tabs from '@mui/material/Tabs';
import {
  type CSSProperties,
  type KeyboardEvent,
  type PointerEvent,
  type ReactNode,
  type RefObject,
  useEffect,
  useId,
  useRef,
  useState,
} from 'react';
import { classes, TavloWidgetThemeProvider } from '#design';
import type { Direction } from '#i18n';
import { cycleFocus, focusableWithin } from '../focusable.ts';
import { IconClose } from '../icons.tsx';
import { resendWindowKeys } from '../window-keys.ts';
import './settings-dialog.css';

export interface SettingsDialogTab<Id extends string = string> {
  id: Id;
  label: string;
  content: ReactNode;
}

/** The input device that opened the settings. */
export type OpenInput = 'keyboard' | 'remote' | 'pointer' | 'touch';

export interface WidgetSettingsDialogProps<Id extends string> {
  title: string;
  tabs: readonly SettingsDialogTab<Id>[];
  activeTab: Id;
  onActiveTabChange: (id: Id) => void;
  /** Called when the dialog should close. It never closes by itself. */
  onClose: () => void;
  /** The button that opened the dialog. It gets the focus back. */
  triggerRef?: RefObject<HTMLElement | null>;
  closeLabel: string;
  openInput: OpenInput;
  direction?: Direction;
  /** Distance from the bottom of the window in pixels, which leaves room for a toolbar. */
  bottomOffset?: number;
}

/** The settings of a widget that covers the screen. Everything can be reached by keyboard and remote control. */
export function WidgetSettingsDialog<Id extends string>({
  title,
  tabs,
  activeTab,
  onActiveTabChange,
  onClose,
  triggerRef,
  closeLabel,
  openInput,
  direction = 'ltr',
  bottomOffset = 0,
}: WidgetSettingsDialogProps<Id>) {
  const box = useRef<HTMLDivElement>(null);
  const closeButton = useRef<HTMLButtonElement>(null);
  const titleId = useId();
  const [focusVisible, setFocusVisible] = useState(openInput === 'keyboard' || openInput === 'remote');

  const tabId = (id: string) => `${titleId}-${id}-tab`;
  const panelId = (id: string) => `${titleId}-${id}-panel`;
  const focusTab = (id = activeTab) => document.getElementById(tabId(id))?.focus();
  const close = () => {
    onClose();
    triggerRef?.current?.focus();
  };

  useEffect(() => resendWindowKeys(), []);
  // Only when the dialog opens. After that, the teacher moves the focus.
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  useEffect(() => focusTab(), []);

  const handleTabKey = (event: KeyboardEvent, index: number) => {
    const along = { ArrowRight: 1, ArrowLeft: -1 }[event.key];
    if (along) {
      const step = direction === 'rtl' ? -along : along;
      focusTab(tabs[(index + step + tabs.length) % tabs.length]?.id);
    } else if (event.key === 'ArrowUp') {
      closeButton.current?.focus();
    } else if (event.key === 'ArrowDown') {
      focusableWithin(document.getElementById(panelId(tabs[index]!.id)))[0]?.focus();
    } else return;
    event.preventDefault();
    event.stopPropagation();
  };

  const handleKey = (event: KeyboardEvent) => {
    // Menus that a control opens elsewhere in the document handle their keys themselves.
    if (!box.current?.contains(event.target as Node)) return;
    event.stopPropagation();
    const { key } = event;
    const elements = focusableWithin(box.current);
    const focused = document.activeElement as HTMLElement;
    if (key === 'Escape' || key === 'Backspace') {
      close();
    } else if (key === 'Tab' && elements.length > 0) {
      cycleFocus(elements, event.shiftKey ? -1 : 1);
    } else if (event.defaultPrevented) {
      return;
    } else if ((key === 'Enter' || key === ' ') && focused.matches('button')) {
      focused.click();
    } else if (focused.matches(TOGGLES) && (key === 'Enter' || isSpaceOfScript(event))) {
      focused.click();
    } else if (key === 'ArrowUp' || key === 'ArrowDown') {
      if (focused === box.current) focusTab();
      else cycleFocus(elements, key === 'ArrowDown' ? 1 : -1);
    } else return;
    event.preventDefault();
  };

  const handlePress = (event: PointerEvent) => {
    if (event.target !== event.currentTarget) return;
    event.preventDefault();
    event.stopPropagation();
    // Otherwise the click of a tap would reach what the dialog has covered, such as the button that closes the widget.
    event.currentTarget.addEventListener('touchend', (end) => end.preventDefault(), { once: true });
    close();
  };

  return (
    <TavloWidgetThemeProvider>
      <div
        className="widget-settings-dialog-backdrop"
        onPointerDownCapture={() => setFocusVisible(false)}
        onPointerDown={handlePress}
      >
        <div
          ref={box}
          className="widget-settings-dialog"
          role="dialog"
          aria-modal="true"
          aria-labelledby={titleId}
          tabIndex={-1}
          dir={direction}
          style={{ '--widget-settings-dialog-bottom': `${bottomOffset}px` } as CSSProperties}
          onKeyDownCapture={() => setFocusVisible(true)}
          onKeyDown={handleKey}
        >
          <div className="widget-settings-dialog-header">
            <h2 id={titleId}>{title}</h2>
            <IconButton ref={closeButton} aria-label={closeLabel} disableRipple onClick={close}>
              <IconClose />
            </IconButton>
          </div>
          <Tabs
            className="widget-settings-dialog-tabs"
            variant="fullWidth"
            value={activeTab}
            onChange={(_, id: Id) => onActiveTabChange(id)}
          >
            {tabs.map(({ id, label }, index) => (
              <Tab
                key={id}
                id={tabId(id)}
                aria-controls={panelId(id)}
                value={id}
                label={label}
                disableRipple
                data-focus-visible={focusVisible}
                onKeyDown={(event) => handleTabKey(event, index)}
              />
            ))}
          </Tabs>
          <div className="widget-settings-dialog-body">
            <div className="widget-settings-dialog-panels">
              {tabs.map(({ id, content }) => {
                const active = id === activeTab;
                return (
                  <div
                    key={id}
                    id={panelId(id)}
                    role="tabpanel"
                    aria-labelledby={tabId(id)}
                    data-tab-panel={id}
                    className={classes(active && 'is-active')}
                    aria-hidden={active ? undefined : true}
                    inert={!active}
                  >
                    {content}
                  </div>
                );
              })}
            </div>
          </div>
        </div>
      </div>
    </TavloWidgetThemeProvider>
  );
}

const TOGGLES = 'input:is([type="checkbox"], [type="radio"], [role="switch"])';

/** Whether a Space key was sent by a script for a remote control. The browser doesn't press buttons for such events. */
function isSpaceOfScript(event: KeyboardEvent): boolean {
  return event.key === ' ' && !event.isTrusted;
}
