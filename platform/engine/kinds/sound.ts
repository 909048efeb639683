import type { Box } from '../boxes.ts';
import type { MediaRecord } from '../records/index.ts';
import { themeValue } from '../theme.ts';
import { WhiteboardObjectType } from '../vocabulary.ts';
import { drawPlayButton, isIn, type Playback } from './film.ts';
import type { Kind } from './kind.ts';

const colors = { paper: '#ffffff', edge: '#ddd7e6', text: '#28203a', played: '#7d3f98', coming: '#cfc6da' };

/** A sound: a card with a button, its name and its waveform. */
export function soundWith({ playerOf, nameOf, toggle }: Playback): Kind<MediaRecord> {
  return {
    kind: 'sound',
    type: WhiteboardObjectType.Audio,
    canActivate: true,
    minSize: 40,
    boundsOf: ({ width, height }) => ({ left: 0, top: 0, right: width, bottom: height }),

    draw(context, record) {
      const { width, height, file } = record;
      const unit = unitOf(record);
      context.beginPath();
      context.roundRect(0.5, 0.5, width - 1, height - 1, 16 * unit);
      context.fillStyle = colors.paper;
      context.fill();
      context.shadowColor = 'transparent';
      context.strokeStyle = colors.edge;
      context.lineWidth = 1;
      context.stroke();
      const player = playerOf(record.id);
      drawPlayButton(context, buttonOf(record), player?.isPlaying, colors.played);
      const room = { left: 80 * unit, right: width - 18 * unit };
      if (room.right - room.left < 20 * unit) return;
      drawName(context, nameOf(file), room, height / 2 - 10 * unit, unit);
      const share = player && player.duration > 0 ? player.time / player.duration : 0;
      drawBars(context, record.waveform ?? flat, share, room, height / 2 + 14 * unit, unit);
    },

    press(record, at) {
      const isHit = isIn(buttonOf(record), at);
      if (isHit) toggle(record.id);
      return isHit;
    },

    resize: ({ width, height }, scaleX, scaleY) => ({ width: width * scaleX, height: height * scaleY }),
  };
}

/** Everything on the card is scaled with it. */
function unitOf({ width, height }: MediaRecord): number {
  return Math.min(height / 80, width / 80);
}

function buttonOf(record: MediaRecord): Box {
  const unit = unitOf(record);
  const middle = record.height / 2;
  return { left: 16 * unit, top: middle - 24 * unit, right: 64 * unit, bottom: middle + 24 * unit };
}

/** Waveform of a sound that is too long to be analysed. */
const flat: readonly number[] = Array.from({ length: 80 }, () => 0.15);

function drawBars(
  context: CanvasRenderingContext2D,
  waveform: readonly number[],
  share: number,
  { left, right }: Pick<Box, 'left' | 'right'>,
  middle: number,
  unit: number,
): void {
  const step = Math.max((right - left) / waveform.length, 3 * unit);
  const count = Math.floor((right - left) / step);
  for (let at = 0; at < count; at++) {
    const loudness = waveform[Math.floor((at * waveform.length) / count)]!;
    const height = Math.max(2, 26 * loudness) * unit;
    context.fillStyle = at < share * count ? colors.played : colors.coming;
    context.fillRect(left + at * step, middle - height / 2, step * 0.6, height);
  }
}

function drawName(
  context: CanvasRenderingContext2D,
  name: string,
  { left, right }: Pick<Box, 'left' | 'right'>,
  baseline: number,
  unit: number,
): void {
  context.font = `600 ${15 * unit}px ${themeValue('placeholderFontFamily')}`;
  context.textAlign = 'left';
  context.textBaseline = 'alphabetic';
  context.fillStyle = colors.text;
  const width = right - left;
  let text = name;
  while (text.length > 1 && context.measureText(text).width > width) text = `${text.slice(0, -2).trimEnd()}…`;
  context.fillText(text, left, baseline);
}
