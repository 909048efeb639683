/*
 * Draws the first page of the sign-in window and keeps no state of its own. The sign-in button and
 * the terms link call functions from the props, so the parent decides what follows, including the
 * change to the waiting page. The whiteboard button goes through `window.open` instead and leaves
 * the sign-in state as it is. The texts come from the formatter, and most elements carry an id
 * that doubles as their test id.
 */
import styled from '@emotion/styled';
import type { ReactNode } from 'react';
import { PRODUCT_TERMS_URL, WindowOpenTarget } from '#common';
import { QUILVANE_LIGHT_PURPLE, QUILVANE_NEUTRAL_WHITE, TavloButton, TavloLink, TavloTypography } from '#design';
import { type SuiteMessageId, useFormatter } from '#i18n/suite';
import { brandGround } from '../brand-ground.ts';
import illustration from './pictures/classroom.svg';
import type { SigninPageProps } from './signin.tsx';
import { testableId } from './testable-id.ts';

/** Two ways to start: signing in with an account, or using the whiteboard as a guest. */
export default function SigninContent({ onSignin, openExternalLink }: SigninPageProps) {
  const { formatMessage } = useFormatter();
  // Shortens the calls for texts without placeholders. The parameter's type makes a mistyped
  // message id a compile error.
  const text = (id: SuiteMessageId) => formatMessage({ id });
  // `bdi` isolates the title, so that the name and its raised mark keep their order within
  // right-to-left text. The explicit `{' '}` in the footer is needed because JSX drops the line
  // break between the text and the link.
  return (
    <Page {...testableId('signin')}>
      <img src={illustration} width={234} height={200} alt="" />
      <hgroup>
        <TavloTypography variant="headerD" componentType="h1" {...testableId('signin-title-text')}>
          <bdi>
            {text('signin.title.main')}
            <sup>{text('signin.title.trademark')}</sup>
          </bdi>
        </TavloTypography>
        <TavloTypography variant="body" componentType="p" {...testableId('signin-description-text')}>
          {text('signin.description')}
        </TavloTypography>
      </hgroup>
      <Ways {...testableId('signin-flex-container')}>
        <Way title={text('signin.signin.title')} description={text('signin.signin.description')}>
          <TavloButton colorTheme="white" onClick={onSignin} {...testableId('qvn-signin-button')}>
            {text('signin.signin')}
          </TavloButton>
        </Way>
        <Way title={text('signin.whiteboard.title')} description={text('signin.whiteboard.description')}>
          <TavloButton
            level="secondary"
            drawingStyle="outlined"
            colorTheme="white"
            // The main process opens the whiteboard instead of a new window of this page.
            onClick={() => window.open(WindowOpenTarget.ZT, WindowOpenTarget.ZT)}
            {...testableId('qvn-whiteboard-button')}
          >
            {text('signin.whiteboard.button')}
          </TavloButton>
        </Way>
      </Ways>
      <TavloTypography variant="small" componentType="footer" {...testableId('signin-terms-of-use')}>
        <span {...testableId('signin-terms-of-use-text')}>{text('signin.termsOfUse.preText')}</span>{' '}
        <TavloLink
          mode="dark"
          size="small"
          onClick={() => openExternalLink(PRODUCT_TERMS_URL)}
          {...testableId('signin-terms-of-use-link')}
        >
          {text('signin.termsOfUse.linkText')}
        </TavloLink>
      </TavloTypography>
    </Page>
  );
}

/**
 * One of the two cards. The button comes as `children` and is placed straight into the section,
 * where the `section > button` rule of `Ways` expects it.
 */
function Way({ title, description, children }: { title: string; description: string; children: ReactNode }) {
  return (
    <section>
      <TavloTypography variant="subtitleB" componentType="h2">
        {title}
      </TavloTypography>
      <TavloTypography variant="small" componentType="p">
        {description}
      </TavloTypography>
      {children}
    </section>
  );
}

/**
 * `minHeight` instead of a fixed height lets the page grow when long translations need more room,
 * while `space-between` spreads the parts in a taller window. The zero line height of `sup` keeps
 * the raised mark from pushing the lines of the title apart.
 */
const Page = styled.div({
  boxSizing: 'border-box',
  display: 'flex',
  flexDirection: 'column',
  alignItems: 'center',
  justifyContent: 'space-between',
  minHeight: '100vh',
  padding: '10px 32px 12px',
  background: brandGround,
  // Repeated to override the components' dark text colour.
  '& .TavloTypography-root.TavloTypography-root': { color: QUILVANE_NEUTRAL_WHITE, textAlign: 'center' },
  '& sup': { fontSize: '0.5em', lineHeight: 0 },
});

/**
 * A basis of 0 makes both cards equally wide whatever their texts: at the full 832px each gets
 * (832 - 16) / 2 = 408px. They also stretch to the same height, and the automatic top margin moves
 * the buttons to the bottom, so these line up even if one description is longer. The doubled class
 * in the last rule is needed to win over the white text colour set in `Page`, which doubles it
 * too.
 */
const Ways = styled.div({
  display: 'flex',
  gap: 16,
  width: '100%',
  maxWidth: 832,
  '& > section': {
    flex: '1 1 0',
    boxSizing: 'border-box',
    display: 'flex',
    flexDirection: 'column',
    alignItems: 'center',
    padding: '8px 16px 12px',
    borderRadius: 12,
    background: 'rgba(255, 255, 255, 0.07)',
  },
  '& section > button': { marginTop: 'auto' },
  '& section > p.TavloTypography-root.TavloTypography-root': { marginBottom: 8, color: QUILVANE_LIGHT_PURPLE },
});
