/*
 * Draws the coin counter page and ties the teacher's settings, the shuffle and the lazily loaded
 * scene together. The choice goes from the settings store through chosenCoins into shuffle, while
 * the coins and their total are read from the local store and handed to the canvas, the values
 * overlay and the spoken summary. The canvas reports back through callbacks: that the scene is
 * ready, which currency has its assets, and whether frames are needed all the time or on demand.
 */
import { lazy, useCallback, useRef, useState } from 'react';
import { classes } from '#design';
import { useFormatter } from '#i18n/widgets/coin-counter';
import { blurActiveElementWithin, useWidgetInitialization, useWidgetShortcuts, WidgetControlBar } from '#widgets/ui';
import type { FrameLoop } from '#widgets/ui/scene';
import {
  SceneCover,
  SceneFrame,
  useIsWide,
  useSceneStart,
  useSettingsPanel,
  useViewAboveSum,
} from '#widgets/ui/scene-page';
import { WidgetPage } from '#widgets/ui/widget-page';
import { type Currency, coinValue } from '../coins/coin-types.ts';
import { CoinCounterSettingsPanel } from './coin-counter-settings-panel.tsx';
import { CoinValuesOverlay } from './coin-values-overlay.tsx';
import { chosenCoins, localStore, sameChoice, sdk, settingsStore, telemetryPlugin, windowPlugin } from './stores.ts';
import { useDefaultCurrency } from './use-default-currency.ts';
import { useSceneSummary } from './use-scene-summary.ts';
import { useShuffle } from './use-shuffle.ts';

/**
 * The scene's code is fetched when the canvas first renders. Rendering suspends until then, so the
 * canvas needs a Suspense boundary above it.
 */
const CoinCanvas = lazy(() => import('../scene/coin-canvas.tsx'));

/** The coin counter's page: a table with coins to count. */
export function CoinCounterApp() {
  const { formatMessage } = useFormatter();
  const { isWidgetInitialized } = useWidgetInitialization(sdk);
  const isWide = useIsWide();
  const controlBarRef = useRef<HTMLDivElement>(null);

  const [isSceneReady, setSceneReady] = useState(false);
  // Undefined until the canvas reports a currency. useShuffle receives it, so a shuffle can take
  // into account which coins can be drawn.
  const [assetsReadyCurrency, setAssetsReadyCurrency] = useState<Currency>();
  // Starts with continuous drawing. The canvas switches to 'demand' when it asks for idle
  // rendering, and drawAlways switches back.
  const [frameloop, setFrameloop] = useState<FrameLoop>('always');
  const [showValues, setShowValues] = useState(false);
  const { coins, correctTotal, isFlipping, showingCoins } = localStore.useStore();
  // The fallback must match the one in chosenCoins, or the canvas would preload another currency
  // than the next shuffle uses.
  const { currency = 'us', valueFormat } = settingsStore.useStore();

  const drawAlways = useCallback(() => setFrameloop('always'), []);
  // Hides the values, so that the total of the new coins isn't given away, and resumes continuous
  // drawing for the movement. Its identity stays the same across renders because drawAlways has no
  // dependencies.
  const startShuffle = useCallback(() => {
    drawAlways();
    setShowValues(false);
  }, [drawAlways]);
  const { shuffle, shownSet, coinViewVisible, isBusy } = useShuffle(assetsReadyCurrency, startShuffle);
  const shuffleChosen = useCallback(() => shuffle(chosenCoins()), [shuffle]);

  // Deals new coins only if the choice differs from the set on the table, and returns whether it
  // did. Going from 6 to 7 coins shuffles and gives true. A change of valueFormat alone gives
  // false, because sameChoice doesn't compare it and the same coins can stay.
  const applyChanges = useCallback(() => {
    const choice = chosenCoins();
    if (sameChoice(choice, shownSet)) return false;
    shuffle(choice);
    return true;
  }, [shownSet, shuffle]);
  const { showSettings, openSettings, closeSettings, settingsButtonRef } = useSettingsPanel(applyChanges);
  const offsetForSettings = isWide && showSettings;

  useDefaultCurrency(isWidgetInitialized);
  useSceneStart({
    name: 'CoinCounter',
    sdk,
    windowPlugin,
    isWidgetInitialized,
    isSceneReady,
    start: useCallback(() => shuffle(chosenCoins(), 0), [shuffle]),
  });

  useWidgetShortcuts({
    controlBarRef,
    showSettings,
    isBusy,
    closeSettings,
    primaryAction: shuffleChosen,
    blurActiveElementWithin,
  });

  // The values can be switched on while coins still flip. They stay hidden until the flip ends,
  // then appear without another press.
  const areValuesShown = showValues && !isFlipping;
  const { view, sum } = useViewAboveSum(areValuesShown);

  // The check comes before the tracking, so a press during a flip is neither counted nor carried
  // out.
  const pressShuffle = () => {
    if (isFlipping) return;
    telemetryPlugin.track('coins_shuffled', { ...chosenCoins() });
    shuffleChosen();
  };

  const label = formatMessage({ id: 'coinCounter.a11y.mainAriaLabel' });
  // The currency is that of the set on the table, not of the settings. If the teacher switches
  // from 'us' to 'euro', the old coins are still described as 'us' until a shuffle replaces them,
  // while preloadCurrency is already 'euro'. The value format comes from the settings and applies
  // at once.
  const summary = useSceneSummary({
    isAnimating: isBusy,
    count: coins.length,
    total: correctTotal,
    currency: shownSet.currency,
    valueFormat,
  });
  const hidden = !coinViewVisible && 'coin-view-hidden';
  const shifted = offsetForSettings && 'settings-open';
  // Some props below call useCallback in place. These are hooks too, so no early return may be
  // added before this point.
  return (
    <WidgetPage id="coin-counter-main" label={label}>
      <h1 id="coin-counter-title" className="visually-hidden">
        {label}
      </h1>
      <p id="coin-counter-scene-description" className="visually-hidden">
        {formatMessage({ id: 'coinCounter.a11y.sceneDescription' })}
      </p>
      <p id="coin-counter-scene-summary" className="visually-hidden">
        {summary}
      </p>
      {/* The new total stays a secret until the teacher shows it. */}
      <div className="visually-hidden" role="status">
        {isBusy && summary}
      </div>
      <div className={classes('content-layer', shifted)}>
        <div
          ref={view}
          className={classes('canvas-wrapper', hidden)}
          role="img"
          aria-labelledby="coin-counter-title"
          aria-describedby="coin-counter-scene-description coin-counter-scene-summary"
        >
          <SceneFrame name="CoinCounter" missingText={formatMessage({ id: 'scene.missing' })}>
            <CoinCanvas
              coins={coins}
              currency={shownSet.currency}
              preloadCurrency={currency}
              showingCoins={showingCoins}
              frameloop={frameloop}
              onSceneReady={useCallback(() => setSceneReady(true), [])}
              onCurrencyAssetsReady={setAssetsReadyCurrency}
              onRequestIdleRender={useCallback(() => setFrameloop('demand'), [])}
              onRequestActiveRender={drawAlways}
            />
          </SceneFrame>
        </div>
      </div>
      <div ref={sum} className={classes('scene-overlay values-overlay', shifted, hidden)}>
        <CoinValuesOverlay
          values={coins.map(({ type }) => coinValue(type))}
          total={correctTotal}
          currency={shownSet.currency}
          valueFormat={valueFormat}
          visible={areValuesShown}
        />
      </div>
      <div id="coin-counter-controls" tabIndex={-1}>
        <WidgetControlBar
          containerRef={controlBarRef}
          settingsButtonRef={settingsButtonRef}
          isVisible={showValues}
          showSettings={showSettings}
          isBusy={isBusy}
          offsetForSettings={offsetForSettings}
          toggleVisibilityAriaLabel={formatMessage({
            id: showValues ? 'coinCounter.control.hideValues' : 'coinCounter.control.showValues',
          })}
          primaryActionLabel={formatMessage({ id: 'coinCounter.control.shuffle' })}
          settingsAriaLabel={formatMessage({ id: 'settings.title' })}
          primaryButtonClassName="control-bar-flip"
          onToggleVisibility={() => setShowValues(!showValues)}
          onPrimaryAction={pressShuffle}
          onOpenSettings={showSettings ? closeSettings : openSettings}
        />
      </div>
      <CoinCounterSettingsPanel isOpen={showSettings} isWide={isWide} isBusy={isBusy} onClose={closeSettings} />
      <SceneCover isSceneSeen={coinViewVisible} />
    </WidgetPage>
  );
}
