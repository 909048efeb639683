/** Around what doesn't drain: the stopwatch and the digital clock. */
export function ThinRing() {
  return (
    <svg className="ring" viewBox="0 0 100 100" aria-hidden="true">
      <circle cx={50} cy={50} r={45} />
    </svg>
  );
}
