/*
 * Does the work behind a run's steps, mostly through the backend, and returns plain texts and
 * blobs. Speaking and converting report the address of a new sound through `keptAt` before they
 * return it, so that a later run can fetch it with `loadKept` instead of making it again. Failures
 * are thrown and end the run; messages that begin with `workflowRun.` are text keys, translated
 * only when shown. The synthesis slot and the activities are given back in `finally`, whatever the
 * outcome.
 */
import { tr } from '#page/i18n/index.ts';
import { ApiError, isAbortError } from '#page/lib/api/api-error.ts';
import { apiFetch, apiJson, fetchAddress } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { acquireSynthesis } from '#page/lib/audio/synthesis-slot.ts';
import { beginAppActivity } from '#page/lib/backend/activities.ts';
import { DEFAULT_CLONE_SETTINGS } from '#page/lib/clone-settings.ts';
import { describeDubTranslationError } from '#page/lib/dubbing/translation-errors.ts';
import { namedFile } from '#page/lib/files/named-file.ts';
import { translationTargetCode } from '#page/lib/languages/language-codes.ts';
import { LANGUAGE_VARIANTS } from '#page/lib/languages/language-variants.ts';
import { askReadiness } from '#page/lib/transcripts/readiness.ts';
import { convertSpeech } from '#page/speech/generation/convert-speech.ts';
import { generateClone, readAudioBody } from '#page/speech/generation/generate-clone.ts';
import { addressOf } from '#shared/wire/request.ts';
import * as audioRoutes from '#shared/wire/routes/audio.ts';
import * as toolRoutes from '#shared/wire/routes/tools.ts';
import * as translateRoutes from '#shared/wire/routes/dub/translate.ts';
import * as transcribeRoutes from '#shared/wire/routes/transcribe.ts';
import { PEAK_DB, type WorkflowStep } from '../document/workflow.ts';
import type { WorkflowOperations } from './execute-workflow.ts';
import { loadWorkflowMedia } from '../document/artifacts.ts';

/** How the backend writes a picker's language: a target may name its region, a source doesn't. */
export function languageCode(name: string, regional = false): string {
  const dialect = LANGUAGE_VARIANTS[name]?.dialect;
  // A dialect of `pt-BR`, for example, stays whole for a target and becomes `pt` for a source.
  if (dialect) return regional ? dialect : dialect.split('-', 1)[0]!;
  return translationTargetCode(name) ?? name;
}

/** Imported clips keep their name: its ending tells what they are. */
const asFile = (sound: Blob) =>
  sound instanceof File ? sound : new File([sound], 'workflow.wav', { type: sound.type });

/** How the addresses of all sounds begin that the backend has made. */
const SOUNDS = addressOf(audioRoutes.sound, { path: { file: '' } });

/**
 * Not awaited, so that refreshing the history doesn't hold up the step.
 */
const takesChanged = () => void queryClient.invalidateQueries({ queryKey: queryKeys.history });

const speak: WorkflowOperations['speak'] = async (text, step, signal, keptAt) => {
  // There is no waiting for the slot: while another generation holds it, the step fails. It is
  // taken before the `try`, so `finally` releases only what was acquired.
  const release = acquireSynthesis();
  if (!release) throw new Error(tr('tts_errors.generation_in_progress'));
  try {
    const { voiceId, language, speed = DEFAULT_CLONE_SETTINGS.speed } = step;
    // An empty language is a valid stored value and must become `Auto` too, which a default in the
    // destructuring wouldn't do.
    const wish = { text, profileId: voiceId, language: language || 'Auto', speed, byWorkflow: true };
    const take = { ...DEFAULT_CLONE_SETTINGS, ...wish };
    const { blob, dropped } = await generateClone(take, {
      signal,
      // A take marked `dropped` is rejected below. If its address were kept, the next run would
      // load it and accept it as this step's result.
      onMade: async (made) => {
        if (made.audioPath && !made.dropped)
          await keptAt(addressOf(audioRoutes.sound, { path: { file: made.audioPath } }));
      },
    });
    takesChanged();
    if (dropped) throw new Error('workflowRun.incomplete');
    return blob;
  } catch (error) {
    // An abort that the run's own signal didn't cause is reported as a timeout; a real
    // cancellation passes unchanged.
    throw isAbortError(error) && !signal.aborted ? new Error(tr('tts_errors.timeout')) : error;
  } finally {
    release();
  }
};

/**
 * A step without `targetDb` is levelled to the usual -2.
 */
async function normalize(sound: Blob, { targetDb = PEAK_DB.usual }: WorkflowStep, signal: AbortSignal): Promise<Blob> {
  const form = { audio: namedFile(sound, 'workflow.wav'), target_dbfs: targetDb };
  const endActivity = beginAppActivity('batch');
  try {
    return await readAudioBody(await apiFetch(toolRoutes.level, { form, signal }));
  } finally {
    endActivity();
  }
}

async function transcribe(sound: Blob, _step: WorkflowStep, signal: AbortSignal): Promise<string> {
  const { ready } = await askReadiness('accurate', signal);
  // Anything but a definite `true` counts as not ready, and the step fails before an activity
  // begins.
  if (ready !== true) throw new Error('workflowRun.asr_required');
  const endActivity = beginAppActivity('transcription');
  try {
    const form = { audio: asFile(sound), mode: 'reference', refine: 'false' };
    const { text } = await apiJson(transcribeRoutes.write, { form, signal });
    // `keep` would refuse a blank text as well, but only with the general
    // `workflowRun.incomplete`.
    if (!text?.trim()) throw new Error('workflowRun.no_speech');
    return text;
  } finally {
    endActivity();
  }
}

const convert: WorkflowOperations['convert'] = async (sound, { voiceId = '' }, signal, keptAt) => {
  const { audio_url: address } = await convertSpeech(asFile(sound), voiceId, true, signal, { byWorkflow: true });
  takesChanged();
  // The address is stored with the run and fetched again later, so only one under the route of the
  // backend's sounds is accepted.
  if (!address?.startsWith(SOUNDS)) throw new Error('workflowRun.incomplete');
  // Kept before the download: if the run ends during it, the next run fetches this sound instead
  // of converting again.
  await keptAt(address);
  return readAudioBody(await fetchAddress(address, { signal }));
};

async function loadKept(address: string, signal: AbortSignal): Promise<Blob | null> {
  try {
    return await readAudioBody(await fetchAddress(address, { signal }));
  } catch (error) {
    // Null makes `executeWorkflow` perform the step anew. Other failures are thrown, so a lost
    // connection doesn't lead to a second generation while the first sound may still be there.
    if (error instanceof ApiError && error.status === 404) return null;
    throw error;
  }
}

async function translate(text: string, step: WorkflowStep, signal: AbortSignal): Promise<string> {
  const endActivity = beginAppActivity('translation');
  try {
    const { translated } = await apiJson(translateRoutes.translate, {
      json: {
        segments: [{ id: 'workflow', text }],
        source_lang: languageCode(step.sourceLanguage ?? ''),
        target_lang: languageCode(step.language ?? '', true),
        provider: step.provider === 'nllb' ? 'nllb' : 'argos',
        quality: 'fast',
        auto_glossary: false,
        reflect: false,
        condense: false,
      },
      signal,
    });
    // The segment is found by the id it was sent with. An answer without it leaves both values
    // undefined and fails in the next check.
    const { text: translation, error } = translated?.find(({ id }) => id === 'workflow') ?? {};
    // An empty translation passes here, but `keep` then refuses it.
    if (typeof translation !== 'string' || error) throw new Error(error || 'workflowRun.incomplete');
    return translation;
  } catch (error) {
    // Failures that have a description of their own are thrown with it, the first error staying as
    // the cause; the rest go on unchanged.
    const refusal = describeDubTranslationError(error);
    throw refusal ? new Error(refusal, { cause: error }) : error;
  } finally {
    endActivity();
  }
}

export const workflowOperations: WorkflowOperations = {
  loadAudio: loadWorkflowMedia,
  loadKept,
  speak,
  normalize,
  transcribe,
  translate,
  convert,
};
