import { useEffect, useEffectEvent, useRef } from 'react';
import { classes, TavloStatusIcon } from '#design';
import { useFormatter } from '#i18n/suite';
import { appActions, MenuNavigationMode, useAppStore } from '../store/index.ts';
import { leave } from './close-annotate.ts';
import { annotateController, useAnnotateStore } from './store/index.ts';

const NOTICE_LIFE = 8000;

const { dialogs } = annotateController;

/** Says whether the picture was copied to the clipboard, or that it couldn't be saved. */
export function ClipboardNotification() {
  const isShown = useAnnotateStore((state) => state.dialogs.showClipboardNotification);
  return isShown && <Notice />;
}

function Notice() {
  const { formatMessage } = useFormatter();
  const {
    clipboardResult,
    hasSavingFailed,
    shouldCloseAnnotateAfterClipboardNotificationClosed: isLast,
  } = useAnnotateStore((state) => state.dialogs);
  const succeeded = clipboardResult && !hasSavingFailed;
  const isMenuOpen = useAppStore(({ menu }) => menu.showMenu);
  const notice = useRef<HTMLDivElement>(null);
  const hide = useEffectEvent(() => {
    dialogs.change({
      showClipboardNotification: false,
      shouldCloseAnnotateAfterClipboardNotificationClosed: false,
    });
    if (isLast) leave();
  });
  useEffect(() => {
    notice.current?.focus();
    const timer = setTimeout(hide, NOTICE_LIFE);
    return () => clearTimeout(timer);
  }, []);
  useEffect(() => {
    if (isMenuOpen) hide();
  }, [isMenuOpen]);
  // The press also reaches what the teacher has pressed: she already goes on drawing.
  const pressBeside = useEffectEvent(({ target }: PointerEvent) => {
    if (!notice.current?.contains(target as Node)) dismiss(MenuNavigationMode.Pointer);
  });
  useEffect(() => {
    window.addEventListener('pointerdown', pressBeside, true);
    return () => window.removeEventListener('pointerdown', pressBeside, true);
  }, []);
  const dismiss = (mode: MenuNavigationMode) => {
    appActions.menu.setMenuNavigationMode(mode);
    hide();
  };
  const copyText = formatMessage(
    { id: succeeded ? 'menu.clipboard.status.success' : 'menu.clipboard.status.error' },
    {
      b: (children) => <strong>{children}</strong>,
      screen_capture: formatMessage({ id: 'annotate.modal.screenCapture.title' }),
    },
  );
  return (
    <>
      {/* Annotate closes with the notice, so the press must leave no ink. */}
      {isLast && <div className="Background" />}
      <div
        ref={notice}
        id="clipboard-notification"
        className={classes('Popup', 'HardwareNotification', 'visible')}
        role="alert"
        // biome-ignore lint/a11y/noNoninteractiveTabindex: Escape dismisses it
        tabIndex={0}
        onKeyUp={({ key }) => {
          if (key === 'Escape') dismiss(MenuNavigationMode.Keyboard);
        }}
      >
        <TavloStatusIcon type={succeeded ? 'success' : 'error'} variant="filled" size="medium" />
        <span className="notification-text">
          {hasSavingFailed ? formatMessage({ id: 'app.notSaved.title' }) : copyText}
        </span>
      </div>
    </>
  );
}
