/*
 * Sends a recording and a saved voice's id to the backend's convert route and returns its answer,
 * holding the synthesis slot and an app activity while the request runs.
 */
import { tr } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { acquireSynthesis } from '#page/lib/audio/synthesis-slot.ts';
import { beginAppActivity } from '#page/lib/backend/activities.ts';
import * as convertRoutes from '#shared/wire/routes/convert.ts';
import type { ConversionResult } from '#shared/wire/takes.ts';

interface ConversionWish {
  language?: string;
  keepsDelivery?: boolean;
  /** A step of a workflow asks for it, and no person. */
  byWorkflow?: boolean;
}

/** Has a saved voice say a recording again. */
export async function convertSpeech(
  audio: File,
  profileId: string,
  matchDuration: boolean,
  signal: AbortSignal,
  { language = 'Auto', keepsDelivery = false, byWorkflow }: ConversionWish = {},
): Promise<ConversionResult> {
  // A signal that has already aborted ends the call here, before there is a slot or an activity to
  // give back.
  signal.throwIfAborted();
  const release = acquireSynthesis();
  // A taken slot fails the call at once; it doesn't queue.
  if (!release) throw new Error(tr('tts_errors.generation_in_progress'));
  const endActivity = beginAppActivity('synthesis');
  try {
    return await apiJson(convertRoutes.convert, {
      form: {
        audio,
        profile_id: profileId,
        match_duration: matchDuration ? '1' : '0',
        language: language === 'Auto' ? undefined : language,
        keep_delivery: keepsDelivery ? '1' : undefined,
        by_workflow: byWorkflow,
      },
      signal,
    });
  } finally {
    // Runs after success, failure and cancel alike; without it the slot would stay taken.
    endActivity();
    release();
  }
}
