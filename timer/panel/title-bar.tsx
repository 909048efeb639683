import { type FormEvent, useEffect, useRef, useState } from 'react';
import { useStore } from 'zustand';
import { TavloInteractiveIcon } from '#design';
import { useFormatter } from '#i18n/timer';
import { focusElement } from '#webcommon';
import { TimerElementIds } from '../element-id.ts';
import { AppMode } from '../settings/index.ts';
import { useTimerState } from '../timer-context.ts';
import { usePanelTimer } from './panel-timer.ts';

const modeNames = {
  [AppMode.Timer]: 'controlBar.appMode.timer',
  [AppMode.Stopwatch]: 'controlBar.appMode.stopwatch',
  [AppMode.Clock]: 'controlBar.appMode.clock',
} as const;

/** Names of the sizes to which the window returns. */
const zoomNames = {
  full: 'visibilityZoom.fullScreen',
  large: 'visibilityZoom.large',
  medium: 'visibilityZoom.medium',
  small: 'visibilityZoom.small',
} as const;

const MAX_TITLE_LENGTH = 20;

/** A minimised window: a title that the teacher can change, and a button that restores the window. */
export function TitleBar({ title, onRename }: { title: string | undefined; onRename: (title: string) => void }) {
  const { formatMessage } = useFormatter();
  const { panel } = usePanelTimer();
  const zoom = useStore(panel.window.store, (state) => state.zoom);
  const appMode = useTimerState((state) => state.appMode);
  const [isOpen, setOpen] = useState(false);
  const input = useRef<HTMLInputElement>(null);
  const eye = useRef<HTMLButtonElement>(null);
  const shown = title ?? `${formatMessage({ id: modeNames[appMode] })}_${panel.window.id}`;
  useEffect(() => focusElement(eye.current), []);
  useEffect(() => focusElement(isOpen ? input.current : undefined), [isOpen]);

  /** Saves the title. If it is empty, the field stays open. */
  function keep(): void {
    const written = input.current!.value.trim();
    if (written === '') return;
    if (written !== shown) onRename(written);
    setOpen(false);
  }

  return (
    <form
      id="panel-title"
      className="panel-title"
      onSubmit={(event: FormEvent) => {
        event.preventDefault();
        keep();
      }}
    >
      <TavloInteractiveIcon
        id="controlbar-title"
        iconName="icon-edit"
        hoverColor="white"
        label={shown}
        selected={isOpen}
        // Otherwise the field would lose the focus and close before the click, which would open it again.
        ariaProps={{ onMouseDown: (event) => event.preventDefault() }}
        onClick={() => {
          if (isOpen) return keep();
          // Save the title that is shown, so that it no longer changes with the mode.
          onRename(shown);
          setOpen(true);
        }}
      />
      <input
        key={shown}
        ref={input}
        id="control-titleText"
        aria-label={shown}
        defaultValue={shown}
        maxLength={MAX_TITLE_LENGTH}
        disabled={!isOpen}
        onBlur={keep}
      />
      <TavloInteractiveIcon
        ref={eye}
        id={TimerElementIds.restore}
        iconName="icon-visibility"
        hoverColor="white"
        label={zoom && formatMessage({ id: zoomNames[zoom] })}
        onClick={() => panel.restoreSize()}
      />
    </form>
  );
}
