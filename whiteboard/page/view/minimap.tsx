import { type CSSProperties, type PointerEvent, useEffect, useState } from 'react';
import { clamp } from '#common';
import { classes } from '#design';
import { useFormatter } from '#i18n/whiteboard';
import { MinimapDisplayMode, MinimapPosition } from '#whiteboard';
import { useBoard } from '../board/index.ts';
import { watchPointers } from './watch-pointers.ts';

/** How long the minimap stays visible after the board has stopped moving. */
const pause = 1500;

/** A small picture of the whole slide, with a frame around the part in view. Dragging there moves the board. */
export function Minimap() {
  const { board, state: settings } = useBoard((state) => state.settings);
  const { isZooming } = useBoard(({ renderer }) => renderer).state;
  const isShared = useBoard(({ collaboration }) => collaboration.isOn).state;
  const isMoving = useLinger(isZooming);
  const { minimapDisplayMode: mode, disableMinimapForCollaboration } = settings;
  if (!settings.allEnabledFlags.includes(board.sdk.settings.minimapFlag)) return null;
  if (isShared && disableMinimapForCollaboration) return null;
  if (mode === MinimapDisplayMode.Never || (mode === MinimapDisplayMode.OnMoveZoom && !isMoving)) return null;
  return <OpenMinimap isLeft={settings.minimapPosition === MinimapPosition.Left} />;
}

function OpenMinimap({ isLeft }: { isLeft: boolean }) {
  const { formatMessage } = useFormatter();
  const { board, state: slides } = useBoard((state) => state.slides);
  const { slides: module, renderer, metadata } = board.sdk;
  const slide = slides.allSlides.find(({ id }) => id === slides.currentId);
  const waits = useBoard(({ settings }) => settings.updateMinimapOnOperationFinish).state;
  const isAtWork = useHands();
  const isOutdated = slide !== undefined && (!slide.thumbnailBase64 || (slide.needsUpdate && !(waits && isAtWork)));
  const view = useVisiblePart();
  const { width, height } = metadata.size;

  useEffect(() => {
    if (!isOutdated) return;
    module.loadSlideThumbnail(slides.currentId).catch((error) => console.error('The overview can’t be drawn:', error));
  }, [isOutdated, slides.currentId, module]);

  const moveTo = (event: PointerEvent<HTMLElement>) => {
    // Not the view that was drawn last: several moves may come between two frames.
    const now = renderer.visibleModelRect();
    if (event.buttons === 0 || !now) return;
    const map = event.currentTarget.getBoundingClientRect();
    event.currentTarget.setPointerCapture(event.pointerId);
    renderer.moveByModel({
      x: clamp((event.clientX - map.left) / map.width, 0, 1) * width - now.origin.x - now.size.width / 2,
      y: clamp((event.clientY - map.top) / map.height, 0, 1) * height - now.origin.y - now.size.height / 2,
    });
  };
  const share = (value: number, whole: number) => `${(100 * value) / whole}%`;
  const part: CSSProperties | undefined = view && {
    left: share(view.origin.x, width),
    top: share(view.origin.y, height),
    width: share(view.size.width, width),
    height: share(view.size.height, height),
  };
  return (
    <div
      role="img"
      aria-label={formatMessage({ id: 'settings.minimap' })}
      className={classes('Minimap', isLeft && 'left')}
      style={{ aspectRatio: `${width} / ${height}` }}
      onPointerDown={moveTo}
      onPointerMove={moveTo}
    >
      {slide?.thumbnailBase64 && <img src={slide.thumbnailBase64} alt="" draggable={false} />}
      <span style={part} />
    </div>
  );
}

/**
 * The part of the slide that is in view. It is read in every animation frame, because the engine doesn't report each
 * movement.
 */
function useVisiblePart() {
  const { board } = useBoard(() => undefined);
  const [part, setPart] = useState(() => board.sdk.renderer.visibleModelRect());
  useEffect(() => {
    let frame = requestAnimationFrame(function look() {
      const next = board.sdk.renderer.visibleModelRect();
      setPart((last) => (JSON.stringify(last) === JSON.stringify(next) ? last : next));
      frame = requestAnimationFrame(look);
    });
    return () => cancelAnimationFrame(frame);
  }, [board]);
  return part;
}

function useHands(): boolean {
  const [areAtWork, setAreAtWork] = useState(false);
  useEffect(() => watchPointers(window, setAreAtWork), []);
  return areAtWork;
}

function useLinger(isOn: boolean): boolean {
  const [lingers, setLingers] = useState(false);
  useEffect(() => {
    if (isOn) {
      setLingers(true);
      return;
    }
    const timer = setTimeout(() => setLingers(false), pause);
    return () => clearTimeout(timer);
  }, [isOn]);
  return isOn || lingers;
}
