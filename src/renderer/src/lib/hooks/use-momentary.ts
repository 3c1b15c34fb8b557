import { useLayoutEffect, useState } from 'react';

/** State that ends when its part of the page goes out of sight, such as an open question. It rests at a plain value. */
export function useMomentary<State>(resting: State) {
  const [state, setState] = useState(resting);
  useLayoutEffect(() => () => setState(resting), [resting]);
  return [state, setState] as const;
}
