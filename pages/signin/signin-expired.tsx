/*
 * Fills the shared status page for a refresh token that is no longer valid, a state that can
 * follow any other. Starting again leads to the first page, not straight into a new sign-in.
 */
import { useFormatter } from '#i18n/suite';
import { ErrorPicture } from './error-picture.tsx';
import type { SigninPageProps } from './signin.tsx';
import { StatusPage } from './status-page.tsx';

export default function SigninExpired({ onStartAgain }: SigninPageProps) {
  const { formatMessage } = useFormatter();
  return (
    <StatusPage
      id="signin-expired"
      picture={<ErrorPicture />}
      title={formatMessage({ id: 'signin.expired.header' })}
      onStartAgain={onStartAgain}
    >
      {formatMessage({ id: 'signin.expired.body' })}
    </StatusPage>
  );
}
