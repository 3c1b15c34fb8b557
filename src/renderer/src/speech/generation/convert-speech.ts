import { tr } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { acquireSynthesis } from '#page/lib/audio/synthesis-slot.ts';
import { beginAppActivity } from '#page/lib/backend/activities.ts';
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
    const body = new FormData();
    body.append('audio', audio, audio.name);
    body.append('profile_id', profileId);
    body.append('match_duration', matchDuration ? '1' : '0');
    if (language !== 'Auto') body.append('language', language);
    if (keepDelivery) body.append('keep_delivery', '1');
    return await apiJson('/convert', { method: 'POST', body, signal });
  } finally {
    endActivity();
    release();
  }
}
