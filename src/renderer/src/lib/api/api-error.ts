import type * as v from 'valibot';
import { readSound, wholeOrNull } from '#shared/utils/stored.ts';
import { tellError } from '../failure/known-reason.ts';

/** A failed request: what a person may read, and the parsed body for finer handling. */
export class ApiError extends Error {
  override readonly name = 'ApiError';
  /** 0 when no answer came from the backend. */
  readonly status: number;
  readonly detail: string;
  readonly payload: Record<string, unknown> | null;

  constructor(status: number, detail: string, payload: Record<string, unknown> | null = null) {
    super(detail);
    this.status = status;
    this.detail = detail;
    this.payload = payload;
  }
}

/** What a refused request was told under `detail`; null where that has another form. */
export const refusalDetail = <const Schema extends v.GenericSchema>(
  error: unknown,
  schema: Schema,
): v.InferOutput<Schema> | null =>
  error instanceof ApiError ? readSound(wholeOrNull(schema), error.payload?.['detail']) : null;

/** The text for a notice. */
export const describeError = (value: unknown): string => (value instanceof ApiError ? value.detail : tellError(value));

/** Answers about the recording that was sent: too large, of an unknown kind, unreadable, or not what was asked for. */
const REFUSALS = new Set([400, 413, 415, 422]);
/** Another try with the same recording can't help. */
export const refusesRecording = (value: unknown): value is ApiError =>
  value instanceof ApiError && REFUSALS.has(value.status);

/** A cancel by the caller, for which nothing is shown. */
export const isAbortError = (value: unknown): boolean =>
  typeof value === 'object' && value !== null && (value as { name?: unknown }).name === 'AbortError';
