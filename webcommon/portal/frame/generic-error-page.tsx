import { supportPages, TavloLink } from '#design';
import { getBrowserLanguage } from '#i18n';
import { useFormatter } from '#i18n/portal';
import { goBack } from '../page/addresses.ts';
import { ErrorPage } from '../template/error-page.tsx';

/** Replaces a page that can't be shown. */
export function GenericErrorPage({ languageCode = getBrowserLanguage() }: { languageCode?: string }) {
  const { formatMessage } = useFormatter();
  const support = (
    // The page's ground is grey, on which a blue link has too little contrast.
    <TavloLink mode="light" href={supportPages(languageCode).contact} target="_blank" rel="noreferrer">
      {formatMessage({ id: 'tavlo.support' })}
    </TavloLink>
  );
  return (
    <ErrorPage
      error={formatMessage({ id: 'generic.error.title', defaultMessage: 'An error occurred' })}
      message={formatMessage(
        {
          id: 'generic.error.message',
          defaultMessage: 'Please try refreshing or contact {support} if the issue continues.',
        },
        { support },
      )}
      onBack={goBack}
    />
  );
}
