import styled from '@emotion/styled';
import { useEffect, useRef } from 'react';
import { useFormatter } from '#i18n/portal';
import { afterNextFrame } from '../frame/use-is-drawn.ts';
import { CookieName, getCookie } from '../page/cookies.ts';

/** Id of the element that the skip link leads to. */
export const MAIN_REGION_ID = 'tavlo-main';

const SKIP_LINK_ID = 'tavlo-skip-to-main';

/** Moves the keyboard focus to the start of the page. Returns false if the page has no header. */
export function focusSkipLink(): boolean {
  const link = document.getElementById(SKIP_LINK_ID);
  link?.focus();
  return link !== null;
}

/**
 * A link that lets keyboard users skip the header, on each page. `onSkip` can choose a better target than the start of
 * the page.
 */
export function SkipLink({ onSkip }: { onSkip?: () => void }) {
  const { formatMessage } = useFormatter();
  const start = useRef<HTMLDivElement>(null);
  const address = location.pathname + location.search;
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs for each page
  useEffect(() => {
    const before = document.activeElement;
    // Moving the focus lays the whole page out, so the first frame doesn't wait for it.
    return afterNextFrame(() => {
      // Until the visitor has answered, the consent banner keeps the focus.
      if (document.activeElement === before && getCookie(CookieName.CONSENT)) start.current?.focus();
    });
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
