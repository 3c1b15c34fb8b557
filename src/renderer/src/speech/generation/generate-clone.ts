import { isAbortError } from '#page/lib/api/api-error.ts';
import { apiFetch, backendUnreachable } from '#page/lib/api/client.ts';
import { unusableAnswer } from '#page/lib/api/usable-answer.ts';
import { beginAppActivity } from '#page/lib/backend/activities.ts';
import { TAKE_HEADERS } from '#shared/wire/answer-headers.ts';
import * as generateRoutes from '#shared/wire/routes/generate.ts';
import {
  generateAbortMs,
  generateBudgetPending,
  generateBudgetSettled,
  reportedGenerateBudget,
} from './generate-budget.ts';
import { toGenerateForm, type GenerateInput } from './generate-form.ts';
import { readStyle } from './read-style.ts';

/** What the backend tells of a take beside its sound; older ones leave parts out. */
export interface TakeFacts {
  /** The take's id in the history. */
  id: string | null;
  /** Its file in the backend's store. */
  audioPath: string | null;
  durationSeconds: number | null;
  genTimeSeconds: number | null;
  seed: number | null;
  /** Where it was computed. */
  routing: { status: string; reason: string } | null;
  /** Pieces of the text that became no sound. */
  dropped: { count: number; text: string } | null;
}

export interface GenerateResult extends TakeFacts {
  blob: Blob;
  /** The refinement that was asked for. */
  steps: number;
}

interface GenerateOptions {
  signal?: AbortSignal;
  /** Called once the take is in the history; its sound arrives only then. */
  onMade?: (take: TakeFacts) => Promise<void>;
  /** Whole percents of the sound that has arrived. */
  onProgress?: (percent: number) => void;
}

const BUDGET_WAIT_MS = 2000;
/** A longer timer would fire at once. */
const LONGEST_TIMER_MS = 2 ** 31 - 1;

/** How a WAV file begins; the second is that of a very long one. */
const WAV_MARKS = new Set(['RIFF', 'RF64']);

/** The whole sound, or an error: neither half a take nor a web page must pass for a finished one. */
export async function readAudioBody(response: Response, onProgress?: (percent: number) => void): Promise<Blob> {
  const expected = Number.parseInt(response.headers.get('Content-Length') ?? '', 10) || 0;
  const chunks: Uint8Array<ArrayBuffer>[] = [];
  let received = 0;
  try {
    for await (const chunk of response.body ?? []) {
      chunks.push(chunk);
      received += chunk.length;
      if (expected > 0) onProgress?.(Math.round((received / expected) * 100));
    }
  } catch (error) {
    throw isAbortError(error) ? error : backendUnreachable();
  }
  if (received < expected) throw backendUnreachable();
  const sound = new Blob(chunks, { type: 'audio/wav' });
  if (!WAV_MARKS.has(await sound.slice(0, 4).text())) throw unusableAnswer();
  return sound;
}

const orNull = (value: number) => (Number.isFinite(value) ? value : null);

export function parseGenerateHeaders(headers: Headers): TakeFacts {
  const decimal = (name: string) => orNull(Number.parseFloat(headers.get(name) ?? ''));
  const integer = (name: string) => orNull(Number.parseInt(headers.get(name) ?? '', 10));
  const status = headers.get(TAKE_HEADERS.routing);
  const count = integer(TAKE_HEADERS.droppedPieces) ?? 0;
  return {
    id: headers.get(TAKE_HEADERS.id),
    audioPath: headers.get(TAKE_HEADERS.file),
    durationSeconds: decimal(TAKE_HEADERS.seconds),
    genTimeSeconds: decimal(TAKE_HEADERS.secondsToMake),
    seed: integer(TAKE_HEADERS.seed),
    routing: status ? { status, reason: headers.get(TAKE_HEADERS.routingReason) ?? '' } : null,
    dropped: count > 0 ? { count, text: headers.get(TAKE_HEADERS.droppedText) ?? '' } : null,
  };
}

async function inEngineWords(input: GenerateInput, signal: AbortSignal): Promise<GenerateInput> {
  const { instruct, instructVocabulary } = input;
  if (!instruct || instructVocabulary === 'freeform') return input;
  return { ...input, instruct: (await readStyle(instruct, signal)).instruct };
}

/**
 * Has one take made. Whoever must not overlap other speech takes the synthesis slot first. A time-out looks like a
 * cancel: both are an `AbortError`.
 */
export async function generateClone(
  input: GenerateInput,
  { signal, onMade, onProgress }: GenerateOptions = {},
): Promise<GenerateResult> {
  const endActivity = beginAppActivity('synthesis');
  const own = new AbortController();
  const abort = () => own.abort();
  if (signal?.aborted) abort();
  else signal?.addEventListener('abort', abort, { once: true });
  // Without a read under way the request leaves at once, before the page draws that it has.
  if (generateBudgetPending()) await generateBudgetSettled(BUDGET_WAIT_MS);
  const patience = Math.min(generateAbortMs(input.text.length, reportedGenerateBudget()), LONGEST_TIMER_MS);
  const backstop = setTimeout(abort, patience);
  try {
    const form = toGenerateForm(await inEngineWords(input, own.signal));
    const response = await apiFetch(generateRoutes.speak, { form, signal: own.signal });
    const take = parseGenerateHeaders(response.headers);
    await onMade?.(take);
    return { blob: await readAudioBody(response, onProgress), steps: form.num_step, ...take };
  } finally {
    endActivity();
    clearTimeout(backstop);
    signal?.removeEventListener('abort', abort);
  }
}
