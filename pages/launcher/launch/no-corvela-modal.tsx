/*
 * Shows a dialog about the missing companion app, with a link to the download page and a title
 * that suits the operating system.
 */
import { ExternalLinkId, type WindowName } from '#common';
import { type SuiteMessageId, useFormatter } from '#i18n/suite';
import { LinkErrorModal } from '../../link-error-modal.tsx';

interface NoCorvelaModalProps {
  show: boolean;
  onClose: () => void;
  platform: string;
  openExternalLink?: (window: WindowName, link: string) => void;
}

/**
 * This table also decides where the dialog exists: for `linux`, or the empty string of a platform
 * not yet known, there is no title and nothing is rendered.
 */
const titles: Readonly<Record<string, SuiteMessageId>> = {
  darwin: 'tool.no_corvela.title_mac',
  win32: 'tool.no_corvela.title_windows',
};

/** Says where to get the companion app, on systems for which it exists. */
export function NoCorvelaModal(props: NoCorvelaModalProps) {
  // Must stay above the early return, since React needs the same hooks at each rendering and the
  // platform can become known later.
  const { formatMessage } = useFormatter();
  const title = titles[props.platform];
  if (!title) return null;
  return (
    <LinkErrorModal
      {...props}
      id="no-corvela-modal"
      title={formatMessage({ id: title })}
      content={formatMessage({ id: 'tool.no_corvela.content_no_store' })}
      contentLink={formatMessage({ id: 'tool.no_corvela.content_quilvane_link' })}
      contentLinkUrl={ExternalLinkId.QVN_DOWNLOAD_PAGE_URL}
      contentLinkId="qvn-no-corvela-quilvane-link"
      contentLinkClassName="no-corvela-quilvane-link"
    />
  );
}
