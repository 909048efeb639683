import styled from '@emotion/styled';
import { TavloLoading } from '#design';

/** Covers the page while it isn't known what it will show. */
export function LandingLoadingOverlay() {
  return (
    <>
      <Ground />
      <Overlay>
        <TavloLoading size="large" />
      </Overlay>
    </>
  );
}

/** In place of the page, in the window of an installed app. */
export function LoadingScreen() {
  return (
    <Screen className="new-edit-screen edit-screen-bg">
      <div className="loading-background">
        <TavloLoading size="medium" />
      </div>
    </Screen>
  );
}

/** What follows is dark at its top. A white page before it would flash. */
const Ground = styled.div({ position: 'absolute', inset: 0, background: '#350B59' });

const Overlay = styled.div({
  position: 'fixed',
  inset: 0,
  zIndex: 9999,
  display: 'grid',
  placeItems: 'center',
  background: 'rgba(0, 0, 0, 0.5)',
  '& i': { color: '#FFFFFF' },
});

const Screen = styled.div({ position: 'absolute', inset: 0, display: 'grid', placeItems: 'center' });
