import { openAsBlob } from 'node:fs';
import { transcriptionModel } from '#shared/utils/models-and-engines.ts';
import type { AsrCompatTestResult, AsrOpenAiCompatConfig } from '#shared/wire/outside.ts';
import { Refusal } from '../refusal.ts';
import { SoundFile } from '../speech/sound-file.ts';
import type { Preferences } from '../state/preferences.ts';
import type { Environment } from './environment.ts';
import { askJson } from './outlet.ts';
import type { Secrets } from './secrets.ts';
import { askServer, modelNamesIn } from './server-answer.ts';

type Verdict = AsrCompatTestResult & Required<Pick<AsrCompatTestResult, 'status'>>;

const KEY = 'transcription';
const TEST_SILENCE_MS = 10_000;
/** A server may work on a long recording for so long before it says anything. */
const WORK_SILENCE_MS = 900_000;

interface Hints {
  /** Words that are said in it, as they are spelt. */
  names?: string;
  /** The code of the language that is spoken; without it the server finds out. */
  language?: string | undefined;
}

/** A server of the user's choice that writes down recordings. */
export class TranscriptionServer {
  readonly #preferences: Preferences;
  readonly #environment: Environment;
  readonly #secrets: Secrets;

  constructor(preferences: Preferences, environment: Environment, secrets: Secrets) {
    this.#preferences = preferences;
    this.#environment = environment;
    this.#secrets = secrets;
  }

  describe(): AsrOpenAiCompatConfig {
    const { base_url = '', model = '' } = this.#preferences.choices.transcription_server ?? {};
    return { base_url, model, has_key: this.#secrets.get(KEY) !== undefined };
  }

  get configured() {
    return URL.canParse(this.describe().base_url.trim());
  }

  async save(server: { base_url: string; model: string }, key: string | undefined) {
    const base_url = server.base_url.trim();
    if (base_url && !/^https?:\/\//i.test(base_url))
      throw new Refusal(422, 'The address must begin with http:// or https://');
    await this.#secrets.forgetElsewhere(KEY, this.describe().base_url, base_url);
    await this.#preferences.change({ transcription_server: { base_url, model: server.model.trim() } });
    if (key) await this.#secrets.set(KEY, key);
    return this.describe();
  }

  async test(signal: AbortSignal): Promise<Verdict> {
    const { base_url, model } = this.describe();
    if (!this.configured) return { ok: false, status: 'not_configured' };
    try {
      const asking = { key: this.#secrets.get(KEY), signal, silenceMs: TEST_SILENCE_MS };
      const { status, value, latencyMs } = await askServer(this.#environment, base_url, 'models', asking);
      const measured: Partial<AsrCompatTestResult> = { http_status: status, latency_ms: Math.round(latencyMs) };
      if (status === 401 || status === 403) return { ok: false, status: 'auth_failed', ...measured };
      if (status !== 200)
        return { ok: false, status: 'error', detail: detailIn(value) ?? `Status ${status}`, ...measured };
      const names = modelNamesIn(value);
      // Some servers list nothing and work all the same.
      return {
        ok: true,
        status: 'ok',
        ...measured,
        model_found: names.length > 0 ? names.includes(transcriptionModel(model)) : undefined,
      };
    } catch (error) {
      if (signal.aborted) throw error;
      const detail = (error as Error).message;
      return { ok: false, status: /silent/.test(detail) ? 'timeout' : 'unreachable', detail };
    }
  }

  /** Writes down the recording in a WAV file. */
  async transcribe(path: string, signal: AbortSignal, { names = '', language }: Hints = {}) {
    const { base_url, model } = this.describe();
    if (!this.configured) throw new Refusal(409, 'The transcription server is not set up yet');
    const form = new FormData();
    form.append('file', await openAsBlob(path), 'recording.wav');
    form.append('model', transcriptionModel(model));
    form.append('response_format', 'verbose_json');
    if (names.trim()) form.append('prompt', names);
    if (language) form.append('language', language);
    const packed = new Response(form);
    const key = this.#secrets.get(KEY);
    const { status, value } = await askJson(`${base_url.replace(/\/+$/, '')}/audio/transcriptions`, {
      method: 'POST',
      headers: {
        'content-type': packed.headers.get('content-type') ?? '',
        ...(key && { authorization: `Bearer ${key}` }),
      },
      body: new Uint8Array(await packed.arrayBuffer()),
      proxyFor: this.#environment.proxyFor,
      signal,
      silenceMs: WORK_SILENCE_MS,
    }).catch((error: unknown) => {
      signal.throwIfAborted();
      throw new Refusal(502, `The transcription server cannot be reached: ${(error as Error).message}`);
    });
    if (status !== 200)
      throw new Refusal(502, `The transcription server refused: ${detailIn(value) ?? `status ${status}`}`);
    return readTranscript(value, (await SoundFile.open(path, (sound) => sound.seconds)) ?? 0);
  }
}

interface Answer {
  text?: unknown;
  language?: unknown;
  segments?: { start?: unknown; end?: unknown; text?: unknown }[];
}

function readTranscript(value: unknown, seconds: number) {
  const { text, language, segments } = (value ?? {}) as Answer;
  if (typeof text !== 'string') throw new Refusal(502, 'The transcription server answered without a text');
  const stretches = (Array.isArray(segments) ? segments : []).map((segment) => ({
    start: Number(segment.start) || 0,
    end: Number(segment.end) || 0,
    text: typeof segment.text === 'string' ? segment.text.trim() : '',
  }));
  return {
    text: text.trim(),
    language: typeof language === 'string' ? language : '',
    duration_s: seconds,
    segments: stretches.length > 0 ? stretches : [{ start: 0, end: seconds, text: text.trim() }],
  };
}

const detailIn = (value: unknown) => {
  const { error } = (value ?? {}) as { error?: { message?: unknown } | string };
  const message = typeof error === 'string' ? error : error?.message;
  return typeof message === 'string' ? message.slice(0, 300) : undefined;
};
