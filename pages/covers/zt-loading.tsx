import styled from '@emotion/styled';
import { useEffect, useEffectEvent, useState } from 'react';
import { QUILVANE_NEUTRAL_WHITE, TavloTypography } from '#design';
import { useFormatter } from '#i18n/suite';
import { brandGround } from '../brand-ground.ts';
import { bridged } from '../bridged-window.ts';
import { useDeskhostMessageHooks, useLocalization } from '../messages/index.ts';
import { Animation } from './animation.tsx';
import opening from './opening.json';
import { checkSlowNetwork } from './slow-network.ts';

/** Connects the loading page to the main process. Outside the suite its actions do nothing. */
export default function ZTLoadingRoute() {
  useDeskhostMessageHooks();
  const { deskhost } = bridged;
  return (
    <ZTLoading
      localizationData={(texts) => deskhost?.localizationData(texts)}
      getNetworkStatus={() => deskhost?.getNetworkStatus()}
    />
  );
}

interface ZTLoadingProps {
  localizationData(texts: Readonly<Record<string, string>>): void;
  getNetworkStatus(): Promise<boolean> | undefined;
}

/** Shown while a remote web app is loading. */
export function ZTLoading(props: ZTLoadingProps) {
  useLocalization(props);
  const { formatMessage } = useFormatter();
  const isSlow = useSlowNotice(props.getNetworkStatus);
  return (
    <Page>
      <output aria-live="polite">
        <Animation data={opening} width={91} height={59} />
        <TavloTypography variant="subtitleA">{formatMessage({ id: 'appLoaders.opening' })}</TavloTypography>
      </output>
      {isSlow && (
        <p role="alert">
          <TavloTypography variant="body">{formatMessage({ id: 'appLoaders.slow.connection' })}</TavloTypography>
        </p>
      )}
    </Page>
  );
}

function useSlowNotice(getNetworkStatus: ZTLoadingProps['getNetworkStatus']): boolean {
  const [isSlow, setSlow] = useState(false);
  const check = useEffectEvent(async () => {
    const isOnline = (await getNetworkStatus()) ?? navigator.onLine;
    return isOnline && checkSlowNetwork();
  });
  useEffect(() => {
    let isShown = true;
    check().then(
      (slow) => isShown && setSlow(slow),
      (error) => console.error('Network check failed:', error),
    );
    return () => {
      isShown = false;
    };
  }, []);
  return isSlow;
}

const Page = styled.main({
  display: 'grid',
  alignContent: 'center',
  justifyItems: 'center',
  gap: 24,
  minHeight: '100vh',
  background: brandGround,
  textAlign: 'center',
  '& output': { display: 'grid', justifyItems: 'center', gap: 16 },
  '& p': { margin: 0, maxWidth: 420, padding: '0 24px' },
  '& .TavloTypography-root.TavloTypography-root': { color: QUILVANE_NEUTRAL_WHITE },
});
