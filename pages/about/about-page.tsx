import styled from '@emotion/styled';
import { useEffect, useEffectEvent } from 'react';
import { WindowName } from '#common';
import {
  QUILVANE_DARK_PURPLE,
  QUILVANE_NEUTRAL_DARK_GREY,
  QUILVANE_NEUTRAL_WHITE,
  QUILVANE_PURPLE_PLUM,
  TavloTypography,
} from '#design';
import { type SuiteMessageId, useFormatter } from '#i18n/suite';
import { Loader, logo } from '../loader/index.ts';
import { useLocalization, useNativeMessages } from '../messages/index.ts';
import { appActions, useAppStore, type VersionState } from '../store/index.ts';

interface AboutPageProps {
  onReadyToShow(window: WindowName): void;
  onMessageInterfaceReady(): void;
  localizationData(texts: Readonly<Record<string, string>>): void;
}

/** Shows what the suite is, and the versions of its parts. */
export function AboutPage(props: AboutPageProps) {
  const { loadingInitialized, loadingComplete } = useAppStore((store) => store.loader);
  const showWindow = useEffectEvent(() => props.onReadyToShow(WindowName.ABOUT));
  useEffect(() => {
    if (loadingInitialized) showWindow();
  }, [loadingInitialized]);
  return (
    <>
      {!loadingComplete && <Loader initialWait />}
      {loadingInitialized && <Content {...props} />}
    </>
  );
}

const rows: readonly (readonly [label: SuiteMessageId, version: keyof VersionState])[] = [
  ['about.version', 'app'],
  ['tool.apps', 'apps'],
  ['tool.annotate', 'annotate'],
  ['tool.timer', 'timer'],
  ['tool.spinner', 'spinner'],
];

const NO_BREAK_SPACE = '\u00A0';

function Content(props: AboutPageProps) {
  useLocalization(props);
  useNativeMessages(props);
  useEffect(() => appActions.loader.setContentLoaded(true), []);
  const versions = useAppStore((store) => store.version);
  const { formatMessage } = useFormatter();
  return (
    <Page id="about">
      <img src={logo} width={58} height={58} alt="" />
      <TavloTypography variant="subtitleB" componentType="h1" className="title">
        {formatMessage({ id: 'app.name' })}
      </TavloTypography>
      <dl>
        {rows.map(([label, version]) => (
          <div key={version}>
            <dt>{formatMessage({ id: label })}:</dt>
            <dd>{versions[version] || NO_BREAK_SPACE}</dd>
          </div>
        ))}
      </dl>
      <small>{formatMessage({ id: 'about.copyright' }, { year: new Date().getFullYear() })}</small>
    </Page>
  );
}

const Page = styled.main({
  position: 'relative',
  boxSizing: 'border-box',
  height: '100vh',
  padding: '32px 0',
  textAlign: 'center',
  // From left to right in every language, like the maker's other backgrounds.
  background: `linear-gradient(90deg, ${QUILVANE_PURPLE_PLUM}, ${QUILVANE_DARK_PURPLE})`,
  color: QUILVANE_NEUTRAL_DARK_GREY,
  font: "12px/20px 'Noto Sans', 'Noto Sans JP', sans-serif",
  '& img': { display: 'block', margin: '0 auto 28px' },
  '& .title': { margin: 0, color: QUILVANE_NEUTRAL_WHITE },
  '& dl': { margin: '16px 0 0' },
  '& dl > div': { display: 'flex', justifyContent: 'center', gap: 8, paddingBottom: 6 },
  '& dt, & dd': { flex: '0 0 188px', margin: 0 },
  '& dt': { textAlign: 'end' },
  '& dd': { textAlign: 'start' },
  '& small': { position: 'absolute', insetInline: 0, bottom: 32, fontSize: 10, lineHeight: '16px' },
});
