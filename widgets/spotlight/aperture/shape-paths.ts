/*
 * Adds the outline of a triangle, heart, star or sunburst to a path at a requested place and size.
 * The outlines are stored as lists of drawing commands in their own small coordinate systems, and
 * drawing converts each coordinate to the target box while replaying the list in order. The sink
 * receives just path calls, so the caller starts the path beforehand and fills, strokes or clips
 * it afterwards.
 */
import type { SpotlightShape } from './spotlight-remote-state.ts';

/** Shapes with an outline in this file. Circles and squares are drawn elsewhere. */
export type OutlinedShape = Exclude<SpotlightShape, 'circle' | 'square'>;

/** What an outline can be drawn to: a canvas context or a path. */
export type PathSink = Pick<CanvasPath, 'moveTo' | 'lineTo' | 'bezierCurveTo' | 'closePath'>;

/** A closed outline. Its rounded tips extend a little beyond the box. */
interface ShapePath {
  /**
   * The range of the x coordinates in the commands. It is a divisor in drawShapePath, so it can't
   * be 0.
   */
  viewBoxWidth: number;
  /**
   * Separate from the width because the two axes are scaled independently. A 24 by 22 outline
   * keeps its proportions in a box of 48 by 44, but is stretched vertically in one of 48 by 48.
   */
  viewBoxHeight: number;
  /**
   * Coordinates are absolute, and each line or curve starts where the previous command ended, so
   * the order matters.
   */
  commands: readonly PathCommand[];
}

/** A move, a line, a curve (two control points and its end), or a line back to the start. */
type PathCommand =
  | readonly ['M', x: number, y: number]
  | readonly ['L', x: number, y: number]
  | readonly ['C', number, number, number, number, x: number, y: number]
  | readonly ['Z'];

/** Adds a shape's outline to a path, scaled to a box around a centre. */
export function drawShapePath(
  sink: PathSink,
  shape: OutlinedShape,
  centerX: number,
  centerY: number,
  width: number,
  height: number,
): void {
  const { viewBoxWidth, viewBoxHeight, commands } = shapePaths[shape];
  // Maps 0 to the left side of the box and viewBoxWidth to the right side. With centerX 100, width
  // 48 and viewBoxWidth 24, the value 6 becomes 100 - 24 + 12 = 88.
  const x = (value: number) => centerX - width / 2 + (value * width) / viewBoxWidth;
  const y = (value: number) => centerY - height / 2 + (value * height) / viewBoxHeight;
  for (const command of commands) {
    if (command[0] === 'C') {
      const [, x1, y1, x2, y2, endX, endY] = command;
      // Converting the control points is enough to scale the curve exactly, because moving and
      // stretching the points of a Bézier curve does the same to the whole curve.
      sink.bezierCurveTo(x(x1), y(y1), x(x2), y(y2), x(endX), y(endY));
    } else if (command[0] === 'Z') sink.closePath();
    else if (command[0] === 'L') sink.lineTo(x(command[1]), y(command[2]));
    else sink.moveTo(x(command[1]), y(command[2]));
  }
}

/**
 * The Record type demands an entry for each outlined shape, so adding a shape to SpotlightShape
 * requires an outline here. Control points may lie outside the box where the curve itself doesn't:
 * at the top of the triangle, the ends have y 0.6815 and the control points -0.2272, so the middle
 * of the curve is at 0.25 * 0.6815 - 0.75 * 0.2272, which is about 0.
 */
export const shapePaths: Readonly<Record<OutlinedShape, ShapePath>> = {
  triangle: {
    viewBoxWidth: 24,
    viewBoxHeight: 22,
    commands: [
      ['M', 12.9246, 0.681536],
      ['C', 12.4153, -0.227178, 11.1075, -0.227179, 10.5982, 0.681535],
      ['L', 0.172109, 19.2874],
      ['C', -0.325936, 20.1762, 0.316456, 21.2725, 1.33527, 21.2725],
      ['L', 22.1875, 21.2725],
      ['C', 23.2064, 21.2725, 23.8488, 20.1762, 23.3507, 19.2874],
      ['L', 12.9246, 0.681536],
      ['Z'],
    ],
  },
  heart: {
    viewBoxWidth: 24,
    viewBoxHeight: 21,
    commands: [
      ['M', 11.4177, 20.1533],
      ['L', 1.8091, 10.5446],
      ['C', -0.603035, 8.1325, -0.603034, 4.22165, 1.8091, 1.80952],
      ['C', 4.22124, -0.602619, 8.13208, -0.602619, 10.5442, 1.80952],
      ['L', 12.0002, 3.26547],
      ['L', 13.456, 1.80963],
      ['C', 15.8681, -0.602507, 19.779, -0.602505, 22.1911, 1.80963],
      ['C', 24.6033, 4.22176, 24.6033, 8.13261, 22.1911, 10.5447],
      ['L', 12.5825, 20.1534],
      ['C', 12.2609, 20.475, 11.7393, 20.4749, 11.4177, 20.1533],
      ['Z'],
    ],
  },
  'five-point-star': {
    viewBoxWidth: 24,
    viewBoxHeight: 23,
    commands: [
      ['M', 8.05389, 7.1518],
      ['L', 0.57153, 8.23905],
      ['C', 0.0247166, 8.3185, -0.193624, 8.99048, 0.202054, 9.37617],
      ['L', 5.61634, 14.6538],
      ['L', 4.3382, 22.1059],
      ['C', 4.2448, 22.6505, 4.81642, 23.0658, 5.3055, 22.8087],
      ['L', 11.9979, 19.2903],
      ['L', 18.6904, 22.8087],
      ['C', 19.1794, 23.0658, 19.7511, 22.6505, 19.6577, 22.1059],
      ['L', 18.3795, 14.6538],
      ['L', 23.7938, 9.37617],
      ['C', 24.1895, 8.99048, 23.9712, 8.3185, 23.4243, 8.23905],
      ['L', 15.942, 7.1518],
      ['L', 12.5958, 0.371623],
      ['C', 12.3512, -0.123874, 11.6447, -0.123875, 11.4001, 0.371623],
      ['L', 8.05389, 7.1518],
      ['Z'],
    ],
  },
  sunburst: {
    viewBoxWidth: 22,
    viewBoxHeight: 22,
    commands: [
      ['M', 9.99045, 0.581516],
      ['C', 10.1119, -0.193899, 11.2284, -0.193779, 11.3499, 0.581517],
      ['L', 12.0965, 5.34716],
      ['L', 15.1258, 1.59328],
      ['C', 15.6188, 0.982491, 16.5856, 1.54084, 16.3031, 2.27299],
      ['L', 14.5669, 6.77345],
      ['L', 19.0673, 5.03719],
      ['C', 19.7996, 4.75469, 20.3577, 5.72165, 19.747, 6.21449],
      ['L', 15.9932, 9.24387],
      ['L', 20.7588, 9.99045],
      ['C', 21.5342, 10.1119, 21.5341, 11.2284, 20.7588, 11.3499],
      ['L', 15.9932, 12.0965],
      ['L', 19.747, 15.1258],
      ['C', 20.3578, 15.6187, 19.7995, 16.5856, 19.0673, 16.3031],
      ['L', 14.5669, 14.5669],
      ['L', 16.3031, 19.0673],
      ['C', 16.5856, 19.7996, 15.6187, 20.3577, 15.1258, 19.747],
      ['L', 12.0965, 15.9932],
      ['L', 11.3499, 20.7588],
      ['C', 11.2284, 21.5342, 10.1119, 21.5341, 9.99045, 20.7588],
      ['L', 9.24387, 15.9932],
      ['L', 6.21449, 19.747],
      ['C', 5.72158, 20.3578, 4.75473, 19.7995, 5.03719, 19.0673],
      ['L', 6.77345, 14.5669],
      ['L', 2.27299, 16.3031],
      ['C', 1.54072, 16.5856, 0.982588, 15.6187, 1.59328, 15.1258],
      ['L', 5.34716, 12.0965],
      ['L', 0.581516, 11.3499],
      ['C', -0.193899, 11.2284, -0.193779, 10.1119, 0.581517, 9.99045],
      ['L', 5.34716, 9.24387],
      ['L', 1.59328, 6.21449],
      ['C', 0.982491, 5.72157, 1.54084, 4.75473, 2.27299, 5.03719],
      ['L', 6.77345, 6.77345],
      ['L', 5.03719, 2.27299],
      ['C', 4.75469, 1.54072, 5.72165, 0.982588, 6.21449, 1.59328],
      ['L', 9.24387, 5.34716],
      ['L', 9.99045, 0.581516],
      ['Z'],
    ],
  },
};
