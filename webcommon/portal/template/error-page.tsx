/*
 * Builds a complete page around an error by handing its text to the content component as the page
 * title. With the type "error", that component leaves out the usual title line and draws the text
 * as the error's heading.
 */
import type { ReactNode } from 'react';
import { useFormatter } from '#i18n/portal';
import errorPicture from './error-generic.svg';
import { TavloTemplateContent } from './page-content.tsx';
import { TavloTemplate } from './page-template.tsx';
import { usePageTitle } from './use-page-title.ts';

interface Props {
  /**
   * A plain string, unlike `message`, because it is also inserted into the browser's title.
   */
  error: string;
  message?: ReactNode;
  onBack?: () => void;
}

/** Replaces a page that can't be shown, and sets the browser's title to the error. */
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
