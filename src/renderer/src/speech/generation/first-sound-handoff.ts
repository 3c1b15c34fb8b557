import { useEffect, useEffectEvent } from 'react';
import { tr } from '#page/i18n/index.ts';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';
import { takeFirstSound, useFirstSoundAwaited } from '#page/lib/first-sound.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { designRecipe, replaceRecipe } from '#page/lib/voices/design-draft.ts';
import { readDesignDraft, writeDesignDraft } from '#page/lib/voices/design-draft-store.ts';
import { instructToVdStates, mergeDescribedAttrs, pickDesignSeed } from '#shared/utils/voice-attributes.ts';
import { useTakeControls } from './generation-provider.tsx';

const FIRST_VOICE = 'middle-aged, low pitch';

/** Has a designed voice speak the first words of a new studio, as soon as an engine can. */
export function FirstSoundHandoff(): null {
  const awaited = useFirstSoundAwaited();
  const { designBlocker, generateDesign } = useTakeControls();
  const { navigate, hasPage } = usePages();
  const greet = useEffectEvent(async () => {
    if (!takeFirstSound() || !hasPage('/design')) return;
    // This engine can't: the page says what can be done.
    if (designBlocker === 'design') return navigate('/design');
    const text = tr('demo.first_words');
    const seed = pickDesignSeed(false, null);
    const attrs = mergeDescribedAttrs(instructToVdStates(FIRST_VOICE));
    const draft = replaceRecipe(readDesignDraft(), { text, attrs, seed, profileId: null });
    writeDesignDraft(draft);
    await navigate('/design');
    generateDesign({ text, instruct: FIRST_VOICE, recipe: designRecipe(draft), seed, language: 'Auto' });
  });
  const ready = designBlocker === null || designBlocker === 'design';
  useEffect(() => {
    if (awaited && ready) runRendererTask('Make the first sound', () => greet());
  }, [awaited, ready]);
  return null;
}
