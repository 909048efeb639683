/** Records, plays and seeks what happens on the slide. */
export function RecordingBar() {
  return null;
}
