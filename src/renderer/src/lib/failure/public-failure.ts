import * as v from 'valibot';
import { ifSound, readSound } from '#shared/utils/stored.ts';
import { tr, type PlainKey } from '#page/i18n/index.ts';
import { ApiError } from '../api/api-error.ts';
import { generationFailureMessage } from './messages.ts';

/** A failure as a long job reports it to people. */
export interface PublicFailure {
  reason?: string | undefined;
  errorClass?: string | undefined;
  /** Where in the backend's work it happened. */
  stage?: string | undefined;
  hint?: string | undefined;
  docsTopic?: string | undefined;
  docsUrl?: string | undefined;
  /** Text to copy into a report. */
  diagnostic?: string | undefined;
}

/** Why a finished dub was refused. */
const INTEGRITY_KEYS = new Map<unknown, PlainKey>([
  ['dub_speech_missing', 'dubIntegrity.missingSpeech'],
  ['dub_timing_overflow', 'dubIntegrity.timingOverflow'],
  ['dub_source_changed', 'dubIntegrity.sourceChanged'],
]);

const words = ifSound(
  v.pipe(
    v.string(),
    v.check((text) => text.trim() !== ''),
  ),
);
const told = v.object({
  error_code: words,
  reason: words,
  detail: words,
  error: words,
  message: words,
  error_class: words,
  stage: words,
  hint: words,
  docs_topic: words,
  docs_url: words,
  diagnostic: words,
});

/** The failure behind an event that ended a job; `fallback` stands where the event says nothing. */
export function publicFailureFromEvent(event: Readonly<Record<string, unknown>>, fallback: string): PublicFailure {
  const { reason, detail, error, message, ...known } = readSound(told, event);
  const integrity = INTEGRITY_KEYS.get(known.error_code);
  const text = generationFailureMessage(event);
  return {
    reason: (integrity && tr(integrity)) ?? text ?? reason ?? detail ?? error ?? message ?? fallback,
    errorClass: known.error_class,
    stage: known.stage,
    // The interface's own text names the remedy already.
    hint: text ? undefined : known.hint,
    docsTopic: known.docs_topic,
    docsUrl: known.docs_url,
    diagnostic: known.diagnostic,
  };
}

/** What to do about a refused request, where the backend or the interface knows it. */
export function apiFailureGuidance(error: unknown): string | undefined {
  if (!(error instanceof ApiError) || !error.payload) return undefined;
  const { payload } = error;
  const { detail } = payload;
  return (
    generationFailureMessage(payload) ??
    generationFailureMessage(detail) ??
    readSound(told, payload).hint ??
    readSound(told, detail).hint
  );
}
