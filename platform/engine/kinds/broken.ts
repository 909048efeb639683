import type { Size } from '#common';

/** Draws a page with a torn corner, in place of a file that can't be shown. */
export function drawBroken(context: CanvasRenderingContext2D, size: Size): void {
  drawSign(context, size, tornPage);
}

/** Draws the outline of a landscape, in place of a picture whose file is still on its way. */
export function drawMissing(context: CanvasRenderingContext2D, size: Size): void {
  drawSign(context, size, landscape);
}

/** Draws a line in the middle of a plain area. */
function drawSign(context: CanvasRenderingContext2D, { width, height }: Size, outline: (size: number) => string): void {
  const size = Math.min(width, height, 240) / 4;
  context.fillStyle = '#eeebf2';
  context.fillRect(0, 0, width, height);
  context.shadowColor = 'transparent';
  context.strokeStyle = '#8a8296';
  context.lineWidth = size / 12;
  context.lineJoin = 'round';
  context.lineCap = 'round';
  context.translate(width / 2, height / 2);
  context.stroke(new Path2D(outline(size)));
  context.translate(-width / 2, -height / 2);
}

function tornPage(size: number): string {
  const [half, step] = [size / 2, size / 5];
  return [
    `M${-half} ${-half}h${size - 2 * step}l${2 * step} ${2 * step}v${size - 2 * step}h${-size}z`,
    `M${-step} ${-step / 2}l${2 * step} ${2 * step}m${-2 * step} 0l${2 * step} ${-2 * step}`,
  ].join('');
}

function landscape(size: number): string {
  const step = size / 10;
  return [
    `M${-5 * step} ${-4 * step}h${size}v${8 * step}h${-size}z`,
    `m0 ${7 * step}l${3 * step} ${-3.5 * step}l${2.5 * step} ${2.5 * step}l${1.5 * step} ${-1.5 * step}l${3 * step} ${2.5 * step}`,
  ].join('');
}
