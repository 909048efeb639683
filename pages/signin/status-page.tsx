/*
 * Lays out the pages for waiting, error and expiry in the same way: a header with the logo, then a
 * picture beside the title, text and button. The callers supply the content and decide what the
 * button does.
 */
import styled from '@emotion/styled';
import type { ReactNode } from 'react';
import { QUILVANE_PURPLE_PLUM, QUILVANE_TEXT_HEADER, TavloButton, TavloTypography } from '#design';
import { useFormatter } from '#i18n/suite';
import { brandGround } from '../brand-ground.ts';
import logo from './pictures/quilvane-logo.svg';
import { testableId } from './testable-id.ts';

interface StatusPageProps {
  id: string;
  /**
   * Left out by pages that needn't interrupt a screen reader.
   */
  role?: 'alert';
  picture: ReactNode;
  title: string;
  /**
   * Rendered inside a paragraph, so pass only text and inline elements such as links.
   */
  children: ReactNode;
  onStartAgain(): void;
}

/** The result of a sign-in, with a button to start again. */
export function StatusPage({ id, role, picture, title, children, onStartAgain }: StatusPageProps) {
  const { formatMessage } = useFormatter();
  // `aria-labelledby` refers to the id that `testableId` gives the heading, so the two must change
  // together. The ids inside are fixed, which allows one status page in the document at a time.
  return (
    <Page role={role} aria-labelledby="title-text" {...testableId(id)}>
      <header>
        <img src={logo} width={124} height={32} alt="Quilvane" />
      </header>
      <Status>
        {picture}
        <div>
          <TavloTypography variant="headerD" componentType="h1" {...testableId('title-text')}>
            {title}
          </TavloTypography>
          <TavloTypography variant="body" componentType="p" {...testableId('description-text')}>
            {children}
          </TavloTypography>
          <TavloButton
            level="secondary"
            drawingStyle="outlined"
            onClick={onStartAgain}
            {...testableId('start-again-button')}
          >
            {formatMessage({ id: 'signin.start_again' })}
          </TavloButton>
        </div>
      </Status>
    </Page>
  );
}

const Page = styled.section({
  display: 'flex',
  flexDirection: 'column',
  minHeight: '100vh',
  background: 'white',
  '& > header': {
    display: 'flex',
    padding: '16px 32px',
    background: brandGround,
  },
});

/**
 * `flex: 1` takes the height left below the header, so the content is centred in that area and not
 * in the whole window.
 */
const Status = styled.div({
  flex: 1,
  display: 'flex',
  alignItems: 'center',
  justifyContent: 'center',
  gap: 40,
  padding: '24px 32px 48px',
  '& > div': { maxWidth: 520 },
  '& > .icon-loading': { color: QUILVANE_PURPLE_PLUM },
  '& h1': { color: QUILVANE_TEXT_HEADER },
  '& p.TavloTypography-root': { margin: '8px 0 24px', textWrap: 'pretty' },
});
