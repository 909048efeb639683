/*
 * Turns the current launch notice into a dialog. All three dialogs are rendered, and the kind of
 * notice decides which one is shown, so at most one is visible.
 */
import { HelpUrl, type WindowName } from '#common';
import { useFormatter } from '#i18n/suite';
import { LinkErrorModal } from '../../link-error-modal.tsx';
import type { LaunchNotice } from '../tools/index.ts';
import { NoCorvelaModal } from './no-corvela-modal.tsx';

interface LaunchNoticesProps {
  notice: LaunchNotice | undefined;
  onClose: () => void;
  /**
   * Passed on to each dialog. The one about the companion app appears only on platforms for which
   * it has a title.
   */
  platform: string;
  openExternalLink?: (window: WindowName, link: string) => void;
}

/** Messages that explain why a tool doesn't open, and what the teacher can do about it. */
export function LaunchNotices({ notice, ...common }: LaunchNoticesProps) {
  const { formatMessage } = useFormatter();
  const support = { contentLinkUrl: HelpUrl.SUPPORT, contentLinkClassName: 'quilvane-support-link' };
  // Given to the messages as the value of their placeholder, so this mark remains in the finished
  // text at the place of the link. The link's words are passed separately, as `contentLink`.
  const linkMark = '{quilvane_link}';
  // Texts are formatted even while their dialog is hidden. Only a `no-widget` notice is asked for
  // its label; otherwise an empty one fills the gap.
  return (
    <>
      <NoCorvelaModal {...common} show={notice?.about === 'no-corvela'} />
      <LinkErrorModal
        {...common}
        {...support}
        id="no-screencapture-permission-modal"
        show={notice?.about === 'no-screen-capture'}
        title={formatMessage({ id: 'annotate.no_screencapture_permission.title' })}
        content={`${formatMessage({ id: 'annotate.no_screencapture_permission.content' })} ${formatMessage(
          { id: 'annotate.no_screencapture_permission.content_link' },
          { quilvaneSupport: linkMark },
        )}`}
        contentLink={formatMessage({ id: 'signin.quilvane_support' })}
      />
      <LinkErrorModal
        {...common}
        {...support}
        id="no-widget-modal"
        show={notice?.about === 'no-widget'}
        title={formatMessage({ id: 'tool.authError.header' })}
        content={formatMessage(
          { id: 'tool.authError.body' },
          { app_name: notice?.about === 'no-widget' ? notice.label : '', quilvane_support: linkMark },
        )}
        contentLink={formatMessage({ id: 'signin.quilvane_support' })}
      />
    </>
  );
}
