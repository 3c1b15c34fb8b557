import { useState } from 'react';

interface Handlers<Focus, Blur> {
  onFocus?: ((event: Focus) => void) | undefined;
  onBlur?: ((event: Blur) => void) | undefined;
}

/** Whether a control or a part of it has the focus: what its own work disables must not lose it. */
export function useFocused<Focus, Blur>({ onFocus, onBlur }: Handlers<Focus, Blur>) {
  const [focused, setFocused] = useState(false);
  const watched = {
    onFocus(event: Focus) {
      setFocused(true);
      onFocus?.(event);
    },
    onBlur(event: Blur) {
      setFocused(false);
      onBlur?.(event);
    },
  };
  return [focused, watched] as const;
}
