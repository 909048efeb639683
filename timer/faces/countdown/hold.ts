const SLOW = 300;
const FAST = 100;

/** Calls a function now, after 300, 600 and 900 ms, and then every 100 ms, until the returned function is called. */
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
