import { useEffect, useEffectEvent } from 'react';
import { tr } from '#page/i18n/index.ts';
import { cloneSettingsStore } from '#page/lib/clone-settings.ts';
import { takeFirstSound, useFirstSoundAwaited } from '#page/lib/first-sound.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { designRecipe, replaceRecipe } from '#page/lib/voices/design-draft.ts';
import { readDesignDraft, replaceDesign } from '#page/lib/voices/design-draft-store.ts';
import { instructToVdStates, mergeDescribedAttrs, pickDesignSeed } from '#shared/utils/voice-attributes.ts';
import { useTakeControls } from './generation-provider.tsx';

const FIRST_VOICE = 'middle-aged, low pitch';

/** Has a designed voice speak the first words of a new studio, which opens on voice design, as soon as an engine can. */
export function FirstSoundHandoff(): null {
  const awaited = useFirstSoundAwaited();
  const { designBlocker, generateDesign } = useTakeControls();
  const { isShown } = usePages();
  const greet = useEffectEvent(() => {
    // Whoever has gone on by then needs no greeting. An engine that can't: the page says what can be done.
    if (!takeFirstSound() || !isShown('/design') || designBlocker === 'design') return;
    const text = tr('demo.first_words');
    const seed = pickDesignSeed(false, null);
    const attrs = mergeDescribedAttrs(instructToVdStates(FIRST_VOICE));
    const draft = replaceRecipe(readDesignDraft(), { text, attrs, seed, profileId: null });
    replaceDesign(draft, cloneSettingsStore.getState().language, true);
    generateDesign({
      text,
      instruct: FIRST_VOICE,
      recipe: designRecipe(draft),
      seed,
      language: 'Auto',
      greeting: true,
    });
  });
  const ready = designBlocker === null || designBlocker === 'design';
  useEffect(() => {
    if (awaited && ready) greet();
  }, [awaited, ready]);
  return null;
}
