import styled from '@emotion/styled';
import { supportPages, TavloLink } from '#design';
import { getBrowserLanguage } from '#i18n';
import { useFormatter } from '#i18n/portal';
import { MAIN_REGION_ID } from '../header/skip-link.tsx';
import { goBack } from '../page/addresses.ts';
import { ErrorBlock } from '../template/error-block.tsx';
import { usePageTitle } from '../template/use-page-title.ts';
import picture from './error-generic.svg';

/** Takes the place of a page that can't be shown. */
export function GenericErrorPage({ languageCode = getBrowserLanguage() }: { languageCode?: string }) {
  const { formatMessage } = useFormatter();
  const error = formatMessage({ id: 'generic.error.title', defaultMessage: 'An error occurred' });
  usePageTitle(formatMessage({ id: 'tavlo.pageTitle.error.genericError' }, { errorMessage: error }));
  const support = (
    <TavloLink href={supportPages(languageCode).contact} target="_blank" rel="noreferrer">
      {formatMessage({ id: 'tavlo.support' })}
    </TavloLink>
  );
  return (
    <Main id={MAIN_REGION_ID}>
      <ErrorBlock
        error={error}
        errorMessage={formatMessage(
          {
            id: 'generic.error.message',
            defaultMessage: 'Please try refreshing or contact {support} if the issue continues.',
          },
          { support },
        )}
        errorImage={picture}
        onBack={goBack}
      />
    </Main>
  );
}

const Main = styled.main({ flexGrow: 1, padding: '40px 16px 105px' });
