import styled from '@emotion/styled';
import { useEffect, useId, useRef } from 'react';
import { getArgument, Tool, WindowArgument } from '#common';
import { QUILVANE_NEUTRAL_WHITE, TavloButton, TavloTypography } from '#design';
import { useFormatter } from '#i18n/suite';
import { brandGround } from '../brand-ground.ts';
import { bridged } from '../bridged-window.ts';
import { useDeskhostMessageHooks, useLocalization, useNativeMessages } from '../messages/index.ts';
import picture from '../signin/pictures/disconnected.svg';

/** Connects the offline page to the main process. Outside the suite its actions do nothing. */
export default function ZTOfflineRoute() {
  useDeskhostMessageHooks();
  const { deskhost } = bridged;
  return (
    <ZTOffline
      tool={getArgument(bridged, WindowArgument.TOOL)}
      localizationData={(texts) => deskhost?.localizationData(texts)}
      onMessageInterfaceReady={() => deskhost?.messageInterfaceReady()}
      onZTOfflineTryAgain={() => deskhost?.ztOfflineTryAgain()}
    />
  );
}

interface ZTOfflineProps {
  /** The app that isn't available. Without it, the whiteboard. */
  tool?: string | undefined;
  localizationData(texts: Readonly<Record<string, string>>): void;
  onMessageInterfaceReady(): void;
  onZTOfflineTryAgain(): void;
}

/** Says why a remote web app isn't available, and offers to try again. */
export function ZTOffline(props: ZTOfflineProps) {
  useLocalization(props);
  useNativeMessages(props);
  const { formatMessage } = useFormatter();
  const title = useId();
  const dialog = useRef<HTMLDivElement>(null);
  useEffect(() => dialog.current?.focus(), []);
  return (
    <Page>
      <div ref={dialog} role="alertdialog" aria-labelledby={title} tabIndex={-1}>
        <img src={picture} height={80} alt="" />
        <TavloTypography variant="headerD" componentType="h1" id={title}>
          {formatMessage({ id: props.tool === Tool.AppAmpliro ? 'tool.doroviZiraz' : 'appLoaders.error.zt.title' })}
        </TavloTypography>
        <TavloTypography variant="body" componentType="p">
          {formatMessage({ id: 'appLoaders.offline.content' })}
        </TavloTypography>
        <TavloButton level="secondary" drawingStyle="outlined" colorTheme="purple" onClick={props.onZTOfflineTryAgain}>
          {formatMessage({ id: 'appLoaders.error.button.tryAgain' })}
        </TavloButton>
      </div>
    </Page>
  );
}

const Page = styled.main({
  display: 'grid',
  placeItems: 'center',
  minHeight: '100vh',
  background: brandGround,
  '& > div': {
    boxSizing: 'border-box',
    display: 'grid',
    justifyItems: 'center',
    gap: 16,
    width: 'min(460px, calc(100vw - 48px))',
    padding: 32,
    borderRadius: 16,
    background: QUILVANE_NEUTRAL_WHITE,
    textAlign: 'center',
    outline: 'none',
  },
  '& p, & h1': { margin: 0 },
});
