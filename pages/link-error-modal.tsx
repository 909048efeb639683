import { Fragment } from 'react';
import { WindowName } from '#common';
import { modalContentText as ModalContentText, TavloLink, TavloModal } from '#design';
import { bridged } from './bridged-window.ts';

export interface LinkErrorModalProps {
  id: string;
  show: boolean;
  onClose: () => void;
  platform: string;
  title: string;
  /** May contain "{quilvane_link}", which is replaced with the link. */
  content: string;
  contentLink?: string;
  /** An address, or the id of a link that the main process knows. */
  contentLinkUrl?: string;
  openExternalLink?: (window: WindowName, link: string) => void;
  contentLinkId?: string;
  contentLinkClassName?: string;
}

/** Says what is missing and where to get it. */
export function LinkErrorModal({ id, show, onClose, platform, title, ...body }: LinkErrorModalProps) {
  return (
    <TavloModal
      id={id}
      data-testid={id}
      className={id}
      type="error"
      title={title}
      open={show}
      onClose={onClose}
      disablePortal={platform === 'darwin'}
      onMouseEnter={() => bridged.deskhost?.enableEvents()}
    >
      <ModalContentText>{withLinks(body)}</ModalContentText>
    </TavloModal>
  );
}

type Body = Omit<LinkErrorModalProps, 'id' | 'show' | 'onClose' | 'platform' | 'title'>;

function withLinks({
  content,
  contentLink,
  contentLinkUrl,
  openExternalLink,
  contentLinkId,
  contentLinkClassName,
}: Body) {
  if (!contentLink || !contentLinkUrl) return content;
  return content.split('{quilvane_link}').map((text, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the pieces of a text keep their order
    <Fragment key={index}>
      {index > 0 && (
        <TavloLink
          mode="white"
          tabIndex={0}
          id={contentLinkId}
          data-testid={contentLinkId}
          className={contentLinkClassName}
          onClick={() => openExternalLink?.(WindowName.MAIN, contentLinkUrl)}
        >
          {contentLink}
        </TavloLink>
      )}
      {text}
    </Fragment>
  ));
}
