import { useState } from 'react';

/** State that begins with what its owner gives, and begins anew when he gives something else. */
export function useGiven<Value>(given: unknown, begin: (now?: Value) => Value): [Value, (value: Value) => void] {
  // A list may be built anew in every render.
  const key = JSON.stringify(given);
  const [state, setState] = useState(() => ({ key, value: begin() }));
  const current = state.key === key ? state : { key, value: begin(state.value) };
  if (current !== state) setState(current);
  return [current.value, (value) => setState({ key, value })];
}
