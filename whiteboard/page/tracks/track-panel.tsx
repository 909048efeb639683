/** The stretches of a recording on a line of time, to be cut and changed. */
export function TrackPanel() {
  return null;
}
