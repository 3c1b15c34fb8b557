import { useEffect, useRef, useState } from 'react';
import { tr } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { longformRoute } from '#page/lib/longform/longform-activity.ts';
import type { CastMember, ProjectMode } from '#page/lib/longform/draft.ts';
import { useAddressedPart } from '#page/lib/pages/shown-path.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { findNewProfile } from '#page/lib/voices/profiles.ts';
import { useSpeechKinds } from '#page/speech/use-speech-kinds.ts';
import { characterAt, placeLongformVoice, requireSilence } from './place-longform-voice.ts';

export interface GalleryVoice {
  /** The one of the story for whom somebody came here. */
  character: CastMember | undefined;
  /** What is being made a saved voice now. */
  adding: string | null;
  /** What went wrong last in the gallery, whatever was being done. It goes when something else is begun. */
  error: string | null;
  fail: (message: string) => void;
  dismiss: () => void;
  /** `save` makes the saved voice. */
  use: (
    key: string,
    save: (signal: AbortSignal) => Promise<{ profile_id: string }>,
    more?: {
      /** Where it will speak, when not in the workspace of its kind. */
      target?: ProjectMode | undefined;
      /** The tags of a design whose record has none. */
      known?: string | undefined;
    },
  ) => Promise<void>;
}

/**
 * Makes a voice of the gallery one of the person's own, and goes to where it can speak: to the story, for whoever came from
 * one of its characters. One at a time.
 */
export function useGalleryVoice(): GalleryVoice {
  const { chooseVoice } = useSpeechKinds();
  const { navigate } = usePages();
  const { hash } = useAddressedPart();
  const [adding, setAdding] = useState<string | null>(null);
  const [error, setError] = useState<string | null>(null);
  const running = useRef<AbortController>(undefined);
  useEffect(() => () => running.current?.abort(), []);

  const character = characterAt(hash);

  return {
    character,
    adding,
    error,
    fail: setError,
    dismiss: () => setError(null),
    async use(key, save, { target, known = '' } = {}) {
      if (running.current) return;
      const { signal } = (running.current = new AbortController());
      setAdding(key);
      setError(null);
      const place = target ?? (character && 'stories');
      try {
        // Whoever is refused finds no new voice among the saved ones.
        if (place) requireSilence();
        const { profile_id } = await save(signal);
        const profile = await findNewProfile(profile_id, signal);
        if (signal.aborted) return;
        if (place) {
          placeLongformVoice(profile, place, target ? undefined : character);
          await navigate(longformRoute(place));
        } else chooseVoice(profile.vd_states ? profile : { ...profile, instruct: profile.instruct || known });
      } catch (failure) {
        if (!signal.aborted) setError(tr('gallery.use_failed', { message: describeError(failure) }));
      } finally {
        running.current = undefined;
        if (!signal.aborted) setAdding(null);
      }
    },
  };
}
