import { useEffect, useEffectEvent, useRef } from 'react';
import { onDraftHandedOver } from '#page/lib/voices/design-draft-store.ts';

/** Whoever asks for a take right after their last word about the voice gets it once that is understood. */
export function useTakeOnceDescribed(describing: boolean, generate: () => void): () => void {
  const wished = useRef(false);
  const fulfil = useEffectEvent(() => {
    if (!wished.current) return;
    wished.current = false;
    generate();
  });
  useEffect(() => {
    if (!describing) fulfil();
  }, [describing]);
  // Nobody asked to hear the voice that has taken its place.
  useEffect(() => onDraftHandedOver(() => void (wished.current = false)), []);
  return () => {
    if (describing) wished.current = true;
    else generate();
  };
}
