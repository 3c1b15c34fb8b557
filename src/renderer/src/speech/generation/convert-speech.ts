import { tr } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { acquireSynthesis } from '#page/lib/audio/synthesis-slot.ts';
import { beginAppActivity } from '#page/lib/backend/activities.ts';
import * as convertRoutes from '#shared/wire/routes/convert.ts';
import type { ConversionResult } from '#shared/wire/takes.ts';

/** Has a saved voice say a recording again. */
export async function convertSpeech(
  audio: File,
  profileId: string,
  matchDuration: boolean,
  signal: AbortSignal,
  language = 'Auto',
  keepDelivery = false,
): Promise<ConversionResult> {
  signal.throwIfAborted();
  const release = acquireSynthesis();
  if (!release) throw new Error(tr('tts_errors.generation_in_progress'));
  const endActivity = beginAppActivity('synthesis');
  try {
    return await apiJson(convertRoutes.convert, {
      form: {
        audio,
        profile_id: profileId,
        match_duration: matchDuration ? '1' : '0',
        language: language === 'Auto' ? undefined : language,
        keep_delivery: keepDelivery ? '1' : undefined,
      },
      signal,
    });
  } finally {
    endActivity();
    release();
  }
}
