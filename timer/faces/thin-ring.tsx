/** A thin ring for the stopwatch and the digital clock, which don't drain. */
export function ThinRing() {
  return (
    <svg className="ring" viewBox="0 0 100 100" aria-hidden="true">
      <circle cx={50} cy={50} r={45} />
    </svg>
  );
}
