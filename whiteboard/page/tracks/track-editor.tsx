/*
 * Assembles the panel of the track editor: a toolbar with the editing and zoom buttons, and the
 * timeline below it. Without a recording, only the close button and a short notice remain. The
 * scroller ref is created here because both the timeline and the button that fits everything into
 * view need it. While the panel is mounted, it reports its height to the board.
 */
import close from '@mdi/svg/svg/close.svg';
import fit from '@mdi/svg/svg/fit-to-page-outline.svg';
import zoomOut from '@mdi/svg/svg/minus.svg';
import zoomIn from '@mdi/svg/svg/plus.svg';
import { useLayoutEffect, useRef } from 'react';
import { useFormatter } from '#i18n/whiteboard';
import { useToolbarKeys } from '../bar/use-toolbar-keys.ts';
import { useBoard } from '../board/index.ts';
import { BoardButton } from '../controls/index.ts';
import { EditButtons } from './edit-buttons.tsx';
import { Timeline } from './timeline.tsx';
import { scaleFor } from './track-layout.ts';
import { toggleTracks } from './track-panel-store.ts';
import { useKeptFocus } from './use-kept-focus.ts';
import './tracks.css';

/**
 * Zooming in passes this factor and zooming out its inverse, about 0.67, so that both steps are
 * equally large.
 */
const zoomStep = 1.5;

export default function TrackEditor() {
  const { formatMessage } = useFormatter();
  const { board, state: hasRecording } = useBoard(({ recording }) => recording.hasRecording);
  const { tracks, recording } = board.sdk;
  const scroller = useRef<HTMLDivElement>(null);
  // Measures the view at the time of the press, so a resized window needs no extra care. For 9000
  // frames in 958 pixels, the margins leave 900, which gives a scale of 0.1.
  const showAll = () => {
    const { clientWidth = 0 } = scroller.current ?? {};
    tracks.setEditorScale(scaleFor(recording.framesCount, clientWidth));
  };
  const panel = useFloor();
  const keys = useToolbarKeys();
  // Runs in the capture phase, before the click handlers of the buttons inside. An edit may remove
  // the very button that was clicked, as when starting a range swaps the set of buttons.
  const keepFocus = useKeptFocus(keys.ref);
  const label = formatMessage({ id: 'tracks.label' });
  return (
    <section ref={panel} className="TrackPanel" aria-label={label}>
      <div {...keys} onClickCapture={keepFocus} className="TrackBar" role="toolbar" aria-label={label}>
        {hasRecording && <EditButtons />}
        <span className="TrackZoom">
          {hasRecording && (
            <>
              <BoardButton
                label={formatMessage({ id: 'zoom.out' })}
                icon={zoomOut}
                className="small"
                onPress={() => tracks.updateEditorScaleFromDelta(1 / zoomStep)}
              />
              <BoardButton
                label={formatMessage({ id: 'zoom.in' })}
                icon={zoomIn}
                className="small"
                onPress={() => tracks.updateEditorScaleFromDelta(zoomStep)}
              />
              <BoardButton label={formatMessage({ id: 'zoom.fit' })} icon={fit} className="small" onPress={showAll} />
            </>
          )}
          <BoardButton
            label={formatMessage({ id: 'action.close' })}
            icon={close}
            className="small"
            onPress={toggleTracks}
          />
        </span>
      </div>
      {hasRecording ? (
        <Timeline scroller={scroller} />
      ) : (
        <p className="NoTracks">{formatMessage({ id: 'tracks.none' })}</p>
      )}
    </section>
  );
}

/** Moves the other bars above the panel, whose height depends on how many rows its buttons need. */
function useFloor() {
  const panel = useRef<HTMLElement>(null);
  const { board } = useBoard(() => undefined);
  useLayoutEffect(() => {
    const element = panel.current!;
    // A ResizeObserver also reports once when it starts observing, so the first height needs no
    // call of its own.
    const sizes = new ResizeObserver(() => {
      board.setFloor(element.offsetHeight);
    });
    sizes.observe(element);
    return () => {
      sizes.disconnect();
      // Without this, the other bars would stay raised after the panel has closed.
      board.setFloor(0);
    };
  }, [board]);
  return panel;
}
