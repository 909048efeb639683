import type { Size } from '#common';

/** Draws a frame with a torn corner, in place of a file that can't be shown. */
export function drawBroken(context: CanvasRenderingContext2D, { width, height }: Size): void {
  const size = Math.min(width, height, 240) / 4;
  drawPlate(context, { width, height });
  context.shadowColor = 'transparent';
  context.strokeStyle = '#8a8296';
  context.lineWidth = size / 12;
  context.lineJoin = 'round';
  context.lineCap = 'round';
  context.translate(width / 2, height / 2);
  context.stroke(new Path2D(outline(size)));
  context.translate(-width / 2, -height / 2);
}

/** Draws a plain area, in place of a picture whose file is still on its way. */
export function drawPlate(context: CanvasRenderingContext2D, { width, height }: Size): void {
  context.fillStyle = '#eeebf2';
  context.fillRect(0, 0, width, height);
}

function outline(size: number): string {
  const [half, step] = [size / 2, size / 5];
  return [
    `M${-half} ${-half}h${size - 2 * step}l${2 * step} ${2 * step}v${size - 2 * step}h${-size}z`,
    `M${-step} ${-step / 2}l${2 * step} ${2 * step}m${-2 * step} 0l${2 * step} ${-2 * step}`,
  ].join('');
}
