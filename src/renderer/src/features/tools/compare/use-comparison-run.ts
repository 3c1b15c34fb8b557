/*
 * Makes the two takes of a comparison under a single hold on the synthesis slot. start takes the
 * slot, reads the sentence and settings once, clears the old takes and speaks side 0, then side 1.
 * Finished takes go to the comparison store, while progress and failure are returned to the
 * caller.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { useState } from 'react';
import { tr } from '#page/i18n/index.ts';
import { isAbortError } from '#page/lib/api/api-error.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { acquireSynthesis } from '#page/lib/audio/synthesis-slot.ts';
import { cloneSettingsStore } from '#page/lib/clone-settings.ts';
import { useEngines } from '#page/lib/engines/engines.ts';
import { createObjectUrl } from '#page/lib/files/object-url.ts';
import { useOneRequest } from '#page/lib/hooks/use-one-request.ts';
import { generateClone } from '#page/speech/generation/generate-clone.ts';
import type { GenerateInput } from '#page/speech/generation/generate-form.ts';
import { announceDroppedSpeech } from '#page/speech/generation/result-notices.ts';
import { comparisonStore, onSide, setComparison, type Side } from './comparison-state.ts';
import type { ComparisonVoice } from './comparison-voices.ts';

type Voices = readonly [a: ComparisonVoice, b: ComparisonVoice];
export const SIDES = ['compare.voice_a', 'compare.voice_b'] as const;

/** How the next take would be made, without whose voice it is and what its clip says. */
function sharedControls(): GenerateInput {
  const settings = cloneSettingsStore.getState();
  // The reference text and preset voice are emptied because they belong to the voice set
  // elsewhere, not to those compared here.
  return { ...settings, refText: '', presetVoice: '' };
}

/** Has both voices say the sentence, one after the other, so that neither waits for a take from elsewhere. */
export function useComparisonRun() {
  const { run, busy, failure, fail, dismiss } = useOneRequest(undefined, { isAwaited: true });
  const { activeTts } = useEngines();
  const [side, setSide] = useState<Side>(0);

  function start(voices: Voices): void {
    if (busy) return;
    // The slot is asked for before the old takes are cleared, so a refusal leaves them playable.
    const release = acquireSynthesis();
    if (!release) return fail(tr('tts_errors.generation_in_progress'));
    // Read once, so both voices get the same sentence and controls even if the store changes
    // during the run.
    const { text } = comparisonStore.getState();
    const controls = { ...sharedControls(), instructVocabulary: activeTts?.instruct_vocabulary };
    setComparison('urls', ['', '']);

    const speak = async (at: Side, signal: AbortSignal) => {
      setSide(at);
      const { name, profileId, instruct, language, seed } = voices[at];
      const take = await generateClone({ ...controls, text, profileId, instruct, language, seed }, { signal });
      // Stops a take that arrives after the abort from being announced or stored.
      signal.throwIfAborted();
      announceDroppedSpeech(take.dropped, joinFacts([tr(SIDES[at]), name]));
      setComparison('urls', onSide(at, createObjectUrl(take.blob) ?? ''));
      void queryClient.invalidateQueries({ queryKey: queryKeys.history });
    };
    // If the second voice fails, the first one's take is already stored and stays.
    run(async (signal) => {
      try {
        await speak(0, signal);
        await speak(1, signal);
        return () => {};
      } catch (error) {
        // An abort that didn't come from this run's own signal is reported as a timeout; a real
        // cancel passes through unchanged.
        throw isAbortError(error) && !signal.aborted ? new Error(tr('tts_errors.timeout')) : error;
      } finally {
        // Runs after success, failure and abort alike; otherwise the slot would stay taken and
        // later runs be refused.
        release();
      }
    });
  }
  return { start, busy, side, failure, dismiss };
}
