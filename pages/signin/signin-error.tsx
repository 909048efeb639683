/*
 * Fills the shared status page with the texts for a failed sign-in. Its `alert` role makes screen
 * readers announce it.
 */
import { HelpUrl } from '#common';
import { TavloLink } from '#design';
import { useFormatter } from '#i18n/suite';
import { ErrorPicture } from './error-picture.tsx';
import type { SigninPageProps } from './signin.tsx';
import { StatusPage } from './status-page.tsx';
import { testableId } from './testable-id.ts';

export default function SigninError({ onStartAgain, openExternalLink }: SigninPageProps) {
  const { formatMessage } = useFormatter();
  // An element, not a string: it is passed as the value of a placeholder in the body text, so each
  // translation can put the link where its sentence needs it.
  const support = (
    <TavloLink onClick={() => openExternalLink(HelpUrl.SUPPORT)} {...testableId('qvn-support-link')}>
      {formatMessage({ id: 'signin.quilvane_support' })}
    </TavloLink>
  );
  return (
    <StatusPage
      id="signin-error"
      role="alert"
      picture={<ErrorPicture />}
      title={formatMessage({ id: 'signin.error.header' })}
      onStartAgain={onStartAgain}
    >
      {formatMessage({ id: 'signin.error.body' }, { quilvane_support: support })}
    </StatusPage>
  );
}
