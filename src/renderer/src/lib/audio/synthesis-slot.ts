let holder: symbol | null = null;

/**
 * Takes the page's one place for speech that a person waits for: a take, a preview, a conversion.
 * Gives the release, which may be called late and more than once, or null while another holds the place.
 */
export function acquireSynthesis(): (() => void) | null {
  if (holder) return null;
  const mine = Symbol('synthesis');
  holder = mine;
  return () => {
    if (holder === mine) holder = null;
  };
}
