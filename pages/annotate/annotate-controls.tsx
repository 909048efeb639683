import { type KeyboardEvent, useEffect, useEffectEvent } from 'react';
import type { Point, Size } from '#common';
import { classes } from '#design';
import { useAppStore } from '../store/index.ts';
import { telemetry } from '../telemetry.ts';
import { ControlBar } from './bar/control-bar.tsx';
import type { PopupDirection } from './bar/control-button.tsx';
import { type ControlPosition, useControlPosition } from './position/use-control-position.ts';
import { encodeAnnotatePreferences, type PreferencesObject, readAnnotatePreferences } from './preferences/codec.ts';
import { storedPreferences } from './preferences/stored-preferences.ts';
import { annotateController, annotateStore, useAnnotateStore } from './store/index.ts';
import { ControlBarEvent, sendControlBarEvent } from './vocabulary/index.ts';

const KEY_STEP = 50;
const SAVE_DELAY = 300;

/** Minimum length of the screen edge along the bar for showing all buttons, and for showing most of them (pixels). */
const FULL_LENGTH = 764;
const SHORT_LENGTH = 600;

/** The movable bar. When it was hidden, it comes back in the same place. */
export function AnnotateControls() {
  const isReady = useAnnotateStore(({ initializing, hasFailed }) => !initializing && !hasFailed);
  const isShown = useAnnotateStore(({ controls }) => controls.showControls);
  const position = useControlPosition((edge) =>
    sendControlBarEvent(ControlBarEvent.MENU_POSITION, (name, params) => telemetry.track(name, params), {
      [ControlBarEvent.MENU_POSITION]: edge,
    }),
  );
  return isReady && isShown && <Controls {...position} />;
}

function Controls(place: ControlPosition) {
  const { position, screen, isVertical, isDragging, indicator, screenRef, controlRef, moveTo } = place;
  const { startDragging, stopDragging } = place;
  const theme = useAnnotateStore(({ controls }) => controls.theme);
  usePreferences(place);

  const moveByKey = (event: KeyboardEvent) => {
    const step = steps[event.key];
    if (!isDragging || !step) return;
    event.preventDefault();
    moveTo({ x: position.x + step[0], y: position.y + step[1] });
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it hears the keys of the bar's handle
    <div
      ref={screenRef}
      className={classes('Controls', theme === 'dark' && 'dark')}
      data-testid="controls-container"
      role="presentation"
      onKeyDown={moveByKey}
      onPointerDown={(event) => event.stopPropagation()}
    >
      {indicator && (
        <div
          className="movable-content rotate-indicator"
          data-testid="rotate-indicator"
          style={{ ...translation(indicator), width: indicator.width, height: indicator.height }}
        />
      )}
      <div
        ref={controlRef}
        className={classes('movable-content', isVertical ? 'vertical' : 'horizontal', isDragging && 'dragging')}
        data-testid="movable-controls"
        style={translation(position)}
      >
        <ControlBar
          compactStage={compactStageFor(isVertical ? screen.height : screen.width)}
          popupDirection={popupDirectionFor(position, isVertical, screen)}
          startDragging={startDragging}
          stopDragging={stopDragging}
        />
      </div>
    </div>
  );
}

const steps: Readonly<Record<string, readonly [x: number, y: number]>> = {
  ArrowLeft: [-KEY_STEP, 0],
  ArrowRight: [KEY_STEP, 0],
  ArrowUp: [0, -KEY_STEP],
  ArrowDown: [0, KEY_STEP],
};

/** Applies the teacher's stored preferences, and saves her changes. */
function usePreferences({ position, screen, isVertical, isDragging, isMeasured, loadPosition }: ControlPosition) {
  const { color, toolConfig, controls, receivedPreferences } = useAnnotateStore((state) => state);

  const apply = useEffectEvent((preferences: PreferencesObject) => {
    const { patch, position } = readAnnotatePreferences(preferences, color, screen);
    if (preferences['IDPConfig_V1.1']) {
      loadPosition(position);
      annotateController.loadPreferences(patch);
    }
    annotateController.endLoading();
  });
  // The preferences select the pen, which would interrupt a stroke of the eraser.
  const isDrawing = useAppStore(({ menu }) => menu.isUserActive);
  useEffect(() => {
    if (isMeasured && receivedPreferences && !isDrawing) apply(receivedPreferences);
  }, [isMeasured, receivedPreferences, isDrawing]);

  const encode = () => {
    const place = { ...position, vertical: isVertical };
    return encodeAnnotatePreferences(annotateStore.getState(), place, screen);
  };
  const begin = useEffectEvent(() => {
    if (isMeasured && !controls.loading) storedPreferences.begin(encode());
  });
  const save = useEffectEvent(() => {
    if (isMeasured && !controls.loading && !isDragging) storedPreferences.keep(encode());
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of these is saved
  useEffect(() => {
    begin();
    const timer = setTimeout(save, SAVE_DELAY);
    return () => clearTimeout(timer);
  }, [color, toolConfig, controls.theme, controls.loading, position.x, position.y, isVertical, isDragging, isMeasured]);
}

function translation({ x, y }: Point) {
  return { transform: `translate(${Math.round(x)}px, ${Math.round(y)}px)` };
}

function compactStageFor(length: number): 0 | 1 | 2 {
  if (length >= FULL_LENGTH || length === 0) return 0;
  return length > SHORT_LENGTH ? 1 : 2;
}

/** Popups open towards the side with more room. */
function popupDirectionFor({ x, y }: Point, isVertical: boolean, screen: Size): PopupDirection {
  if (isVertical) return x > screen.width / 2 ? 'left' : 'right';
  return y > screen.height / 2 ? 'top' : 'bottom';
}
