import styled from '@emotion/styled';
import { useEffect, useState } from 'react';
import { QUILVANE_NEUTRAL_WHITE, TavloLoading } from '#design';
import { brandGround } from '../brand-ground.ts';
import { appActions, useAppStore } from '../store/index.ts';
import logo from './quilvane-mark.svg';

const INITIAL_WAIT = 50;
const MINIMUM_TIME = 2500;

interface LoaderProps {
  showLogo?: boolean;
  /** Waits a moment before the page builds its content. */
  initialWait?: boolean;
}

/**
 * Covers a page while it starts. First the page may build its content; loading is complete when the content is ready
 * and the overlay was visible for a while. The page removes the overlay then.
 */
export function Loader({ showLogo = false, initialWait = false }: LoaderProps) {
  useStartOfPage(initialWait);
  return (
    <Background id="loader-background" data-testid="loader-background" className="background" aria-label="Loading">
      {showLogo && <img className="loader-image" src={logo} width={58} height={58} alt="Quilvane" />}
      <TavloLoading className="loading" size={40} aria-hidden />
    </Background>
  );
}

function useStartOfPage(initialWait: boolean): void {
  const { loadingInitialized, contentLoaded } = useAppStore((state) => state.loader);
  const [minimumTimeElapsed, setMinimumTimeElapsed] = useState(false);
  const { setLoadingInitialized, setLoadingComplete } = appActions.loader;

  useEffect(() => {
    if (!initialWait) return setLoadingInitialized(true);
    const timer = setTimeout(() => setLoadingInitialized(true), INITIAL_WAIT);
    return () => clearTimeout(timer);
  }, [initialWait, setLoadingInitialized]);

  useEffect(() => {
    if (!loadingInitialized) return;
    const timer = setTimeout(() => setMinimumTimeElapsed(true), MINIMUM_TIME);
    return () => clearTimeout(timer);
  }, [loadingInitialized]);

  useEffect(() => {
    if (minimumTimeElapsed && contentLoaded) setLoadingComplete(true);
  }, [minimumTimeElapsed, contentLoaded, setLoadingComplete]);
}

// An `<output>` element has the role "status".
const Background = styled.output({
  position: 'fixed',
  inset: 0,
  zIndex: 2000,
  display: 'flex',
  flexDirection: 'column',
  alignItems: 'center',
  justifyContent: 'center',
  gap: 28,
  background: brandGround,
  // Moves everything up by half of this.
  paddingBottom: 48,
  '& .loading': { color: QUILVANE_NEUTRAL_WHITE },
});
