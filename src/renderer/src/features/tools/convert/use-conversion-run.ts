import * as v from 'valibot';
import { useState } from 'react';
import { refusalDetail } from '#page/lib/api/api-error.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { beginAppActivity } from '#page/lib/backend/activities.ts';
import { useOneRequest } from '#page/lib/hooks/use-one-request.ts';
import { convertSpeech } from '#page/speech/generation/convert-speech.ts';
import { conversionStore, setConversion, waitingSources } from './conversion-state.ts';

/** A download would mend it. */
const modelLacking = v.object({ error: v.picklist(['asr_model_missing', 'voice_conversion_engine_missing']) });

/**
 * The conversion under way. Whatever is chosen anew ends it: its answer would be that to another question. What was made before
 * stays until the next one is there, since nothing else leads to it.
 */
export function useConversionRun() {
  const { run, stop, busy, failure, dismiss, fail } = useOneRequest(undefined, { isAwaited: true });
  const [modelMissing, setModelMissing] = useState(false);
  const [hasMade, setHasMade] = useState(false);

  function start(keepsDelivery: boolean, voiceName: string): void {
    const { file, voice, match, language } = conversionStore.getState();
    if (busy || !file) return;
    setModelMissing(false);
    run(async (signal) => {
      const endActivity = beginAppActivity('conversion');
      try {
        const result = await convertSpeech(file, voice, match, signal, { language, keepsDelivery });
        return () => {
          setHasMade(true);
          setConversion('result', { ...result, fileName: file.name, voiceName });
          waitingSources.letGo(file);
          void queryClient.invalidateQueries({ queryKey: queryKeys.history });
        };
      } catch (error) {
        if (!signal.aborted) setModelMissing(refusalDetail(error, modelLacking) !== null);
        throw error;
      } finally {
        endActivity();
      }
    });
  }
  function reset(): void {
    stop();
    dismiss();
    setModelMissing(false);
  }
  return { start, reset, busy, failure, modelMissing, hasMade, dismiss, fail };
}
