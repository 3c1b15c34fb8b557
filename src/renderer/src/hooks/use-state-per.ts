import { useState } from 'react';

/** State that falls back to `initial` whenever `key` changes. */
export function useStatePer<Value>(key: string, initial: Value): [Value, (value: Value) => void] {
  const [state, setState] = useState({ key, value: initial });
  return [state.key === key ? state.value : initial, (value) => setState({ key, value })];
}
