import { useState } from 'react';

/** State that starts again from `initial` whenever `key` changes. */
export function useStatePer<Value>(key: string, initial: Value): [Value, (value: Value) => void] {
  const [state, setState] = useState({ key, value: initial });
  const fresh = { key, value: initial };
  if (state.key !== key) setState(fresh);
  return [(state.key === key ? state : fresh).value, (value) => setState({ key, value })];
}
