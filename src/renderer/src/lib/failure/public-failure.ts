import { fieldsOf } from '#shared/utils/parse-record.ts';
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

const textOf = (value: unknown) => (typeof value === 'string' && value.trim() ? value : undefined);

/** The failure behind an event that ended a job; `fallback` stands where the event says nothing. */
export function publicFailureFromEvent(event: Readonly<Record<string, unknown>>, fallback: string): PublicFailure {
  const text = (field: string) => textOf(event[field]);
  const integrity = INTEGRITY_KEYS.get(event['error_code']);
  const known = generationFailureMessage(event);
  return {
    reason:
      (integrity && tr(integrity)) ??
      known ??
      text('reason') ??
      text('detail') ??
      text('error') ??
      text('message') ??
      fallback,
    errorClass: text('error_class'),
    stage: text('stage'),
    // The interface's own text names the remedy already.
    hint: known ? undefined : text('hint'),
    docsTopic: text('docs_topic'),
    docsUrl: text('docs_url'),
    diagnostic: text('diagnostic'),
  };
}

/** What to do about a refused request, where the backend or the interface knows it. */
export function apiFailureGuidance(error: unknown): string | undefined {
  if (!(error instanceof ApiError) || !error.payload) return undefined;
  const detail = fieldsOf(error.payload['detail']);
  return (
    generationFailureMessage(error.payload) ??
    generationFailureMessage(detail) ??
    textOf(error.payload['hint']) ??
    textOf(detail['hint'])
  );
}
