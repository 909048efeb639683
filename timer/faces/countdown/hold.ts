const SLOW = 300;
const FAST = 100;

/** Acts at once and again while something is held: after 300, 600 and 900 ms, then every 100 ms. */
export function hold(act: () => void): () => void {
  let repeats = 0;
  let timer = setTimeout(repeat, SLOW);
  act();

  function repeat(): void {
    repeats += 1;
    timer = setTimeout(repeat, repeats < 3 ? SLOW : FAST);
    act();
  }
  return () => clearTimeout(timer);
}
