import type { ReactNode } from 'react';
import { useFormatter } from '#i18n/portal';
import errorPicture from './error-generic.svg';
import { TavloTemplateContent } from './page-content.tsx';
import { TavloTemplate } from './page-template.tsx';
import { usePageTitle } from './use-page-title.ts';

interface Props {
  error: string;
  message?: ReactNode;
  onBack?: () => void;
}

/** Takes the place of a page that can't be shown, and names the browser's tab after what went wrong. */
export function ErrorPage({ error, message, onBack }: Props) {
  const { formatMessage } = useFormatter();
  usePageTitle(formatMessage({ id: 'tavlo.pageTitle.error.genericError' }, { errorMessage: error }));
  return (
    <TavloTemplate>
      <TavloTemplateContent
        type="error"
        pageTitle={error}
        errorMessage={message}
        errorImage={errorPicture}
        onBack={onBack}
      />
    </TavloTemplate>
  );
}
