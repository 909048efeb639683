import { useBoard } from '../board/index.ts';
import { xOf } from './track-layout.ts';

/** The range that is being selected, from its start to the playhead. */
export function RangeMark() {
  const { state: start } = useBoard(({ tracks }) => tracks.editorSelectedRange?.startFrame);
  const { state: end } = useBoard(({ tracks }) => tracks.editorFrameLocation);
  const { state: scale } = useBoard(({ tracks }) => tracks.editorScale);
  if (start === undefined) return null;
  const left = xOf(Math.min(start, end), scale);
  return <div className="TrackRange" style={{ left, width: Math.abs(end - start) * scale }} />;
}
