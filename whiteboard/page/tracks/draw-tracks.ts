import { colorToHex, type RateMarker, type Subtrack } from '#whiteboard';
import { type Bounds, linesIn, placeOf, rulerHeight, timelineHeight, tracks, xOf } from './track-layout.ts';

export interface TrackPicture {
  readonly canvasSubtracks: readonly Subtrack[];
  readonly audioSubtracks: readonly Subtrack[];
  readonly rateMarkers: readonly RateMarker[];
  readonly framesCount: number;
  readonly framesPerSecond: number;
  /** Style pixels for each frame. */
  readonly scale: number;
  readonly isCanvasTrackLocked: boolean;
  readonly isAudioTrackLocked: boolean;
  /** The id of the selected subtrack. */
  readonly selected: string | undefined;
  nameOf(subtrack: Subtrack): string;
  timeText(seconds: number): string;
  rateText(rate: number): string;
}

const ink = '#3b3547';
const quiet = '#757080';
const edge = '#dcd7e6';
const ground = '#f6f4fa';
const accent = '#7d3f98';
const font = '600 11px system-ui, sans-serif';

/** Draws the part of the tracks from `left` on, with this width (style pixels). */
export function drawTracks(
  context: CanvasRenderingContext2D,
  picture: TrackPicture,
  left: number,
  width: number,
): void {
  const { canvasSubtracks, audioSubtracks, scale, framesCount } = picture;
  context.clearRect(0, 0, width, timelineHeight);
  context.save();
  context.translate(-left, 0);
  context.font = font;
  context.textBaseline = 'middle';
  const end = xOf(framesCount, scale);
  const from = xOf(0, scale);
  for (const { top, height } of Object.values(tracks)) {
    context.fillStyle = ground;
    context.beginPath();
    context.roundRect(from, top, Math.max(0, end - from), height, 8);
    context.fill();
  }
  drawRates(context, picture);
  drawRuler(context, picture, left, width);
  drawRateTexts(context, picture);
  for (const subtracks of [canvasSubtracks, audioSubtracks]) {
    const isLocked = subtracks === canvasSubtracks ? picture.isCanvasTrackLocked : picture.isAudioTrackLocked;
    context.globalAlpha = isLocked ? 0.35 : 1;
    const lines = linesIn(subtracks);
    let chosen: [Subtrack, Bounds] | undefined;
    for (const subtrack of subtracks) {
      const place = placeOf(subtrack, lines, scale);
      if (place.left > left + width || place.left + place.width < left) continue;
      if (subtrack.trackId === picture.selected) chosen = [subtrack, place];
      else drawSubtrack(context, subtrack, place, picture);
    }
    if (!chosen) continue;
    const [subtrack, place] = chosen;
    drawSubtrack(context, subtrack, place, picture);
    context.strokeStyle = accent;
    context.lineWidth = 3;
    context.beginPath();
    context.roundRect(place.left - 2, place.top - 1, place.width + 4, place.height + 2, 6);
    context.stroke();
  }
  context.restore();
}

function drawSubtrack(
  context: CanvasRenderingContext2D,
  subtrack: Subtrack,
  place: Bounds,
  picture: TrackPicture,
): void {
  const { left, top, width, height } = place;
  const { red, green, blue } = subtrack.color;
  const isLight = red * 0.299 + green * 0.587 + blue * 0.114 > 170;
  context.beginPath();
  context.roundRect(left, top, width, height, Math.min(5, width / 2, height / 2));
  context.fillStyle = subtrack.isAudio ? '#d5eeea' : colorToHex({ ...subtrack.color, alpha: 255 });
  context.fill();
  if (isLight || subtrack.isAudio) {
    context.strokeStyle = subtrack.isAudio ? '#8fcdc4' : '#b9b3c6';
    context.lineWidth = 1;
    context.stroke();
  }
  if (subtrack.isAudio) drawWaveform(context, subtrack, place);
  else if (width > 56 && height > 15) {
    context.save();
    context.clip();
    context.fillStyle = isLight ? ink : '#fff';
    context.textAlign = 'left';
    context.fillText(picture.nameOf(subtrack), left + 8, top + height / 2 + 1);
    context.restore();
  }
}

const barWidth = 3;

function drawWaveform(context: CanvasRenderingContext2D, { audioWaveformData: data, color }: Subtrack, place: Bounds) {
  if (!data?.length) return;
  const { left, top, width, height } = place;
  context.fillStyle = colorToHex(color);
  const middle = top + height / 2;
  const valuesIn = (x: number) => Math.floor((x / width) * data.length);
  for (let x = 1; x + barWidth <= width; x += barWidth) {
    let loudest = 0;
    for (let at = valuesIn(x); at <= Math.min(valuesIn(x + barWidth), data.length - 1); at++) {
      loudest = Math.max(loudest, Math.abs(data[at]!));
    }
    // Makes quiet parts visible, too.
    const bar = Math.max(1, Math.min(1, Math.sqrt(loudest)) * (height - 8));
    context.fillRect(left + x, middle - bar / 2, barWidth - 1, bar);
  }
}

function drawRates(context: CanvasRenderingContext2D, { rateMarkers, scale }: TrackPicture): void {
  for (const { frameRange } of rateMarkers) {
    const left = xOf(frameRange.offset, scale);
    const width = frameRange.duration * scale;
    context.fillStyle = '#fbe3c0';
    context.beginPath();
    context.roundRect(left, 2, width, rulerHeight - 4, 5);
    context.fill();
    context.fillStyle = 'rgb(242 167 40 / 14%)';
    context.fillRect(left, rulerHeight, width, timelineHeight - rulerHeight);
  }
}

/** Each text stands at the end of its range, above the times. */
function drawRateTexts(context: CanvasRenderingContext2D, { rateMarkers, scale, rateText }: TrackPicture): void {
  context.textAlign = 'center';
  for (const { frameRange, rate } of rateMarkers) {
    const text = rateText(rate);
    const width = context.measureText(text).width + 12;
    const right = xOf(frameRange.offset + frameRange.duration, scale);
    if (width > frameRange.duration * scale) continue;
    context.fillStyle = '#8a5300';
    context.beginPath();
    context.roundRect(right - width - 3, 5, width, 16, 8);
    context.fill();
    context.fillStyle = '#fff';
    context.fillText(text, right - width / 2 - 3, 13.5);
  }
}

/** Minimum distance between two times on the ruler (style pixels). */
const minTimeGap = 74;
const timeSteps = [1, 2, 5, 10, 15, 30, 60, 120, 300, 600, 1800, 3600];

function drawRuler(context: CanvasRenderingContext2D, picture: TrackPicture, left: number, width: number): void {
  const { scale, framesPerSecond, framesCount, timeText } = picture;
  const second = framesPerSecond * scale;
  const step = timeSteps.find((seconds) => seconds * second >= minTimeGap) ?? timeSteps.at(-1)!;
  const parts = step === 2 || step === 120 ? 4 : 5;
  const first = Math.max(0, Math.floor((left - minTimeGap) / second / step)) * parts;
  const last = Math.min((left + width) / second, framesCount / framesPerSecond);
  context.textAlign = 'left';
  for (let tick = first; (tick * step) / parts <= last; tick++) {
    const seconds = (tick * step) / parts;
    const x = Math.round(xOf(seconds * framesPerSecond, scale));
    const isLong = tick % parts === 0;
    context.fillStyle = edge;
    context.fillRect(x, isLong ? 8 : rulerHeight - 7, 1, isLong ? rulerHeight - 8 : 7);
    if (!isLong) continue;
    context.fillStyle = quiet;
    context.fillText(timeText(seconds), x + 5, 13);
  }
}
