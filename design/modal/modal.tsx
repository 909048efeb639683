import Dialog, { type DialogProps } from '@mui/material/Dialog';
import DialogContent from '@mui/material/DialogContent';
import useMediaQuery from '@mui/material/useMediaQuery';
import {
  type CSSProperties,
  type ElementType,
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  useEffect,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { useFormatter } from '#i18n/design';
import { classes } from '../base/classes.ts';
import { isMobileDevice } from '../base/devices.ts';
import { LocalTheme } from '../base/local-theme.tsx';
import { plainText } from '../base/plain-text.ts';
import { VisuallyHidden } from '../base/visually-hidden.tsx';
import { TavloLoading } from '../loading/loading.tsx';
import { TavloMessage } from '../message/message.tsx';
import type { StatusType } from '../message/status-icon.tsx';
import { type ModalButtonDefs, mergeButtons } from './modal-buttons.ts';
import { TavloModalFooter } from './modal-footer.tsx';
import { modalTheme } from './modal-theme.ts';
import { TavloModalTitle } from './modal-title.tsx';
import { MODAL_TYPES, type ModalType } from './modal-types.ts';

export interface FeedbackMessage {
  type: StatusType;
  message: ReactNode;
  description?: ReactNode;
  descriptonComponentType?: ElementType;
}

export interface TavloModalProps extends Omit<DialogProps, 'title' | 'onClose'> {
  type?: ModalType;
  title?: ReactNode;
  subTitle?: ReactNode;
  /** Called when the dialog should close. It never closes by itself. */
  onClose?: () => void;
  buttonDefs?: ModalButtonDefs;
  /** Adds a close button to types without one. */
  closeButton?: boolean;
  headerComponent?: ReactNode;
  /** Replaces the title bar of an announcement. */
  adColumn?: ReactNode;
  headerPrefixIconName?: string;
  footerComponent?: ReactNode;
  loading?: boolean;
  /** Replaces the content by a loading indicator, instead of showing one in a button. */
  showLoadingIndicator?: boolean;
  /** Messages of a feedback dialog. */
  messages?: FeedbackMessage[];
  /** Distance in pixels from the top of the window, if the content scrolls. */
  offsetY?: number;
  isTouchDeviceLandscapeView?: boolean;
  disableAutoFocus?: boolean;
  'data-testid'?: string;
}

/** A dialog. Its type determines the role, the icon, the buttons and how loading is shown. */
export function TavloModal({
  open,
  type = 'transactional',
  title,
  subTitle,
  children,
  onClose,
  buttonDefs,
  closeButton = false,
  headerComponent,
  adColumn,
  headerPrefixIconName,
  footerComponent,
  loading = false,
  messages = [],
  offsetY = 56,
  isTouchDeviceLandscapeView = false,
  disableAutoFocus = false,
  className,
  'data-testid': testId = 'tavlo-modal',
  slotProps,
  ...others
}: TavloModalProps) {
  const formatter = useFormatter();
  const narrow = useMediaQuery('(max-width:686px)', { noSsr: true });
  const fullScreen = narrow || isMobileDevice();
  const { role = 'dialog', onlyCloseable = false } = MODAL_TYPES[type] ?? {};
  const { showLoadingIndicator: indicatorMode = onlyCloseable, ...dialogProps } = others;
  const panel = usePanelPlace({ fullScreen, offsetY, landscape: isTouchDeviceLandscapeView });
  const description = useDescription();
  const header = type === 'announcement' ? adColumn : headerComponent;
  const shownSubtitle = (type === 'announcement' && title) || subTitle;

  const closeOnEscape = (event: KeyboardEvent<HTMLElement>) => {
    // Menus and poppers of the dialog are elsewhere in the document, and handle Escape themselves.
    const inside = event.currentTarget.contains(event.target as Node);
    if (!open || !inside || event.key !== 'Escape') return;
    // Otherwise a surrounding component would close, too.
    event.stopPropagation();
    onClose?.();
  };

  // This element is new each time the dialog opens.
  const clicked = useRef<EventTarget>(undefined);
  /** Ignores the second click of a double click if the first one was before the dialog opened. */
  const ignoreForeignClick = (event: MouseEvent<HTMLElement>) => {
    if (event.detail > 1 && clicked.current !== event.currentTarget) {
      event.preventDefault();
      event.stopPropagation();
    } else clicked.current = event.currentTarget;
  };

  return (
    <LocalTheme theme={modalTheme}>
      <Dialog
        open={open}
        fullScreen={fullScreen}
        onClickCapture={ignoreForeignClick}
        onKeyUp={closeOnEscape}
        onClose={(_, reason) => {
          if (reason === 'backdropClick') onClose?.();
        }}
        className={classes(
          `TavloModal-${type}`,
          loading && 'TavloModal-loading',
          indicatorMode && 'TavloModal-showLoadingIndicator',
          className,
        )}
        data-testid={testId}
        transitionDuration={{ appear: 300, enter: 300, exit: 1 }}
        slotProps={{
          ...slotProps,
          paper: {
            ref: panel.ref,
            role,
            'aria-modal': true,
            style: panel.style,
            // The messages are already the dialog's name.
            'aria-describedby': type === 'feedback' ? undefined : description.id,
            ...nameWithoutTitleBar({ type, title, messages }, header),
          },
        }}
        {...dialogProps}
      >
        {header ?? (
          <TavloModalTitle
            title={title}
            type={type}
            closeable={closeButton || onlyCloseable}
            onClose={onClose}
            prefixIconName={headerPrefixIconName}
          />
        )}
        <DialogContent className="TavloModalContent-root">
          {indicatorMode && <ModalLoadingIndicator loading={loading} />}
          <div ref={description.ref} id={description.id} className="TavloModalContent-content">
            {shownSubtitle && <h3 className="TavloModal-subtitle">{shownSubtitle}</h3>}
            {children}
            {type === 'feedback' && <FeedbackMessages messages={messages} fullScreen={fullScreen} />}
          </div>
        </DialogContent>
        {footerComponent ??
          (!onlyCloseable && (
            <TavloModalFooter
              actionProps={mergeButtons(
                { type, buttonDefs, fullScreen, loading, indicatorMode, onClose, testId },
                formatter,
              )}
              disableAutoFocus={disableAutoFocus}
            />
          ))}
      </Dialog>
    </LocalTheme>
  );
}

/** Accessible name for dialogs whose title bar shows no title: the title or the messages. */
function nameWithoutTitleBar({ type, title, messages = [] }: Partial<TavloModalProps>, header: ReactNode) {
  if (!header && type !== 'feedback') return {};
  const name = plainText(title) || messages.map(({ message }) => plainText(message)).join(' ');
  return name ? { 'aria-labelledby': undefined, 'aria-label': name } : {};
}

/**
 * Makes the content the description of the dialog. Otherwise a screen reader reads only the title and the focused button
 * when the dialog opens. A form is no description: its controls are read one by one.
 */
function useDescription() {
  const id = useId();
  const [content, ref] = useState<HTMLElement | null>(null);
  const [isForm, setForm] = useState(false);
  // The content may change while the dialog is open.
  useLayoutEffect(() => setForm(content?.querySelector(CONTROLS) != null));
  return { ref, id: isForm ? undefined : id };
}

const CONTROLS = 'button, input, select, textarea, [tabindex], [contenteditable]';

/** Limits the height of the panel. If its content still needs to scroll, moves it near the top of the window. */
function usePanelPlace({
  fullScreen,
  offsetY,
  landscape,
}: {
  fullScreen: boolean;
  offsetY: number;
  landscape: boolean;
}) {
  const [panel, ref] = useState<HTMLElement | null>(null);
  const [scrolls, setScrolls] = useState(false);
  // These two change the height of the panel, so measure again.
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  useLayoutEffect(() => {
    const content = panel?.querySelector('.TavloModalContent-root');
    setScrolls(content ? content.scrollHeight > content.clientHeight : false);
  }, [panel, fullScreen, landscape]);

  const reserve = fullScreen ? 0 : Math.abs(offsetY) + 48;
  const maxHeight = landscape ? `${window.innerHeight - reserve}px` : `calc(100% - ${reserve}px)`;
  const nearTop: CSSProperties = { alignSelf: 'flex-start', margin: 0, top: offsetY };
  return { ref, style: { maxHeight, ...(scrolls && !fullScreen && nearTop) } };
}

function FeedbackMessages({ messages, fullScreen }: { messages: FeedbackMessage[]; fullScreen: boolean }) {
  const single = messages.length === 1;
  return messages.map(({ type, message, description, descriptonComponentType }, index) => (
    <TavloMessage
      // biome-ignore lint/suspicious/noArrayIndexKey: messages have no id and never change their order
      key={index}
      type={type}
      extraText={description}
      extraTextComponentType={descriptonComponentType}
      isHeader={single}
      size={single ? 'large' : 'medium'}
      align={description || !single || fullScreen ? 'left' : 'center'}
      style={{ marginBottom: index < messages.length - 1 ? 16 : 0 }}
    >
      {message}
    </TavloMessage>
  ));
}

/** Announces "Loading" only after a delay, so that short waits stay silent. */
function ModalLoadingIndicator({ loading }: { loading: boolean }) {
  const { formatMessage } = useFormatter();
  const [announced, setAnnounced] = useState(false);
  useEffect(() => {
    if (!loading) return;
    const timer = setTimeout(() => setAnnounced(true), 200);
    return () => {
      clearTimeout(timer);
      setAnnounced(false);
    };
  }, [loading]);
  return (
    <>
      {loading && <TavloLoading size="large" className="TavloModalContent-loadingIndicator" />}
      <VisuallyHidden aria-live="polite">
        {loading && announced && formatMessage({ id: 'tavlo.button.loading', defaultMessage: 'Loading' })}
      </VisuallyHidden>
    </>
  );
}
