import styled from '@emotion/styled';
import { useEffect, useRef } from 'react';
import { useFormatter } from '#i18n/portal';
import { CookieName, getCookie } from '../page/cookies.ts';

/** The region to which the skip link leads. */
export const MAIN_REGION_ID = 'tavlo-main';

const SKIP_LINK_ID = 'tavlo-skip-to-main';

/** The page begins again for the keyboard. False where no header stands over it. */
export function focusSkipLink(): boolean {
  const link = document.getElementById(SKIP_LINK_ID);
  link?.focus();
  return link !== null;
}

/** Lets a keyboard user begin after the header, on each page anew. A page may know a better place than its beginning. */
export function SkipLink({ onSkip }: { onSkip?: () => void }) {
  const { formatMessage } = useFormatter();
  const start = useRef<HTMLDivElement>(null);
  const address = location.pathname + location.search;
  // biome-ignore lint/correctness/useExhaustiveDependencies: each page begins here.
  useEffect(() => {
    // Until the visitor has answered it, the consent banner keeps the focus.
    if (getCookie(CookieName.CONSENT)) start.current?.focus();
  }, [address]);
  return (
    <>
      <div ref={start} id="tavlo-skip-to-main-reset" tabIndex={-1} data-page-start style={{ outline: 'none' }} />
      <Skip
        id={SKIP_LINK_ID}
        href={`#${MAIN_REGION_ID}`}
        onClick={(event) => {
          if (!onSkip) return;
          event.preventDefault();
          event.stopPropagation();
          onSkip();
        }}
      >
        {formatMessage({ id: 'tavlo.header.eA.skip' })}
      </Skip>
    </>
  );
}

const Skip = styled.a({
  position: 'absolute',
  top: 9,
  zIndex: 9999,
  padding: '8px 12px',
  border: '2px solid #1573D4',
  borderRadius: 4,
  background: '#FFFFFF',
  color: '#282036',
  '&:not(:focus)': { left: -9999, opacity: 0 },
  '&:focus': { insetInlineStart: 12, outline: 'none' },
});
