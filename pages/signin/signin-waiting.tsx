/*
 * Fills the shared status page while the sign-in runs in the browser. The spinner is hidden from
 * screen readers, since the title already tells them. Starting again only changes the page's
 * state.
 */
import { TavloLoading } from '#design';
import { useFormatter } from '#i18n/suite';
import type { SigninPageProps } from './signin.tsx';
import { StatusPage } from './status-page.tsx';

export default function SigninWaiting({ onStartAgain }: SigninPageProps) {
  const { formatMessage } = useFormatter();
  return (
    <StatusPage
      id="signin-waiting"
      picture={<TavloLoading size={48} aria-hidden />}
      title={formatMessage({ id: 'signin.loading.header' })}
      onStartAgain={onStartAgain}
    >
      {formatMessage({ id: 'signin.loading.body' })}
    </StatusPage>
  );
}
