import styled from '@emotion/styled';
import { LoadingStatus } from '#webcommon';

/** Covers the page until it is known what to show. */
export function LandingLoadingOverlay() {
  return (
    <>
      <Ground />
      <LoadingOverlay />
    </>
  );
}

/** Covers the page while it waits for something before it closes. */
export function LoadingOverlay() {
  return (
    <Overlay>
      <LoadingStatus size="large" />
    </Overlay>
  );
}

/** Replaces the page while an installed app loads. */
export function LoadingScreen() {
  return (
    <Screen className="new-edit-screen edit-screen-bg">
      <div className="loading-background">
        <LoadingStatus size="medium" />
      </div>
    </Screen>
  );
}

/** The next page is dark at its top, so a white background would flash. */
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
