import { useState } from 'react';

/** State that is initialised from a prop, and again whenever the prop changes. */
export function useResettableState<Value>(
  given: unknown,
  begin: (now?: Value) => Value,
): [Value, (value: Value) => void] {
  // Compare the contents, because the caller may create a new list in every render.
  const key = JSON.stringify(given);
  const [state, setState] = useState(() => ({ key, value: begin() }));
  const current = state.key === key ? state : { key, value: begin(state.value) };
  if (current !== state) setState(current);
  return [current.value, (value) => setState({ key, value })];
}
