import type { ReactNode } from 'react';
import { classes, VisuallyHidden } from '#design';
import { CelebrationLayer } from '#webcommon';
import { SettingsDrawer } from '../drawer/index.ts';
import { TimerFace, themeVariables } from '../faces/index.ts';
import { AppMode } from '../settings/index.ts';
import { useTimerApp, useTimerState } from '../timer-context.ts';
import { TimerControlBar } from './control-bar.tsx';
import { EndPhrase } from './end-phrase.tsx';
import { useSaidOnce } from './mode-name.ts';
import './main-page.css';

interface Props {
  /** What a screen reader calls the page. */
  name: string;
  /** There can be no further window. */
  isFull: boolean;
  /** What else stands over the face. */
  children?: ReactNode;
  /** In place of the usual one. */
  bar?: ReactNode;
}

/** The whole page: the face with its bar, the drawer beside them, and what is seen at the end of a countdown. */
export function TimerMainPage({ name, isFull, children, bar }: Props) {
  const { timer, host } = useTimerApp();
  const theme = useTimerState((state) => state.theme);
  const isTimer = useTimerState(({ appMode }) => appMode === AppMode.Timer);
  const isPlain = useTimerState(
    ({ appMode, showTimerClockType, showAnalogClock }) =>
      (appMode === AppMode.Timer && showTimerClockType) || (appMode === AppMode.Clock && showAnalogClock),
  );
  const isDrawerOpen = useTimerState(({ isEditDrawerMode }) => isEditDrawerMode && !host.editWindow);
  const hasPhrase = useTimerState(({ isShowEndphraseText }) => isShowEndphraseText);
  const said = useSaidOnce(name);
  return (
    <div
      className={classes('timer-page', isDrawerOpen && 'has-drawer')}
      style={themeVariables(theme)}
      // Before the click does anything else: it may choose the next celebration or phrase.
      onClickCapture={() => timer.hideEndEffects()}
    >
      <VisuallyHidden role="status">{said}</VisuallyHidden>
      <main id="main-container" className={classes(!isPlain && 'has-accent')}>
        <VisuallyHidden as="h1">{name}</VisuallyHidden>
        {children}
        <div id="header">
          <TimerFace />
        </div>
        {bar ?? <TimerControlBar isFull={isFull} />}
      </main>
      {isDrawerOpen && <SettingsDrawer />}
      {isTimer && <CelebrationLayer effects={host.effects} className="celebration" />}
      <EndPhrase isShown={isTimer && hasPhrase} />
    </div>
  );
}
