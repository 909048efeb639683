/*
 * Draws the session's toast message in a modal dialog. The dialog has no state of its own: it is
 * open while the message has an id, title, content or messages, so closing it means handing blank
 * texts to the setter.
 */
import { TavloModal, TavloTypography } from '#design';
import { useFormatter } from '#i18n/portal';
import type { GlobalActions } from '../session/portal-actions.ts';
import type { ToastMessage } from '../session/portal-state.ts';

interface Props {
  toastMessage?: ToastMessage;
  setGlobalToast: GlobalActions['setGlobalToast'];
}

/** A dialog for messages of the session. */
export function GlobalToast({ toastMessage = {}, setGlobalToast }: Props) {
  const { formatAnyMessage } = useFormatter();
  const { id, title, content, messages, type = 'informational', callback } = toastMessage;
  // Blanks the message before running the callback, so a message set by the callback is not
  // blanked again.
  const close = () => {
    setGlobalToast({ id: '', title: '', content: '' });
    callback?.();
  };
  return (
    <TavloModal
      open={Boolean(id || title || content || messages)}
      type={type}
      title={id ? formatAnyMessage({ id }) : title}
      messages={messages?.map(({ message, ...others }) => ({
        ...others,
        message: typeof message === 'string' ? message : formatAnyMessage(message),
      }))}
      onClose={close}
    >
      {content && <TavloTypography variant="body">{content}</TavloTypography>}
    </TavloModal>
  );
}
