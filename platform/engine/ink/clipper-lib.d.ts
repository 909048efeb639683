/** Types for the parts of the package that we use; it has none of its own. */
declare module 'clipper-lib' {
  export interface IntPoint {
    X: number;
    Y: number;
  }

  declare class Clipper {
    static Area(path: readonly IntPoint[]): number;
    AddPaths(paths: readonly (readonly IntPoint[])[], type: number, closed: boolean): boolean;
    Execute(operation: number, solution: IntPoint[][], subjectFill: number, clipFill: number): boolean;
  }

  const library: {
    Clipper: typeof Clipper;
    ClipType: { ctIntersection: number; ctUnion: number; ctDifference: number };
    PolyType: { ptSubject: number; ptClip: number };
    PolyFillType: { pftNonZero: number };
  };
  export default library;
}
