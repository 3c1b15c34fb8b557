/*
 * Sends recordings to a transcription server chosen by the user and returns the text with timed
 * segments. The address and model live in the preferences and the key in the secrets; describe
 * reads them afresh for save, test and transcribe, so a change counts from the next call. A
 * recording is packed as a form, posted, and its answer checked, then handed to placeWords to fit
 * the segments into the recording's length. While test reports trouble with the server as a
 * verdict, transcribe throws a Refusal.
 */
import * as v from 'valibot';
import { createTurns } from '#shared/utils/in-turn.ts';
import { transcriptionModel } from '#shared/utils/models-and-engines.ts';
import { anyRecord, readAs, soundEntries, usually } from '#shared/utils/stored.ts';
import { HANDED_ON_HEADER } from '#shared/wire/client-speech.ts';
import type { AsrCompatTestResult, AsrOpenAiCompatConfig } from '#shared/wire/outside.ts';
import { Refusal } from '../refusal.ts';
import { codeOfNamed } from '#shared/utils/code-of-named.ts';
import { SoundFile } from '../sound/sound-file.ts';
import type { Preferences } from '../state/preferences.ts';
import { languageInUse, plainWords, say } from '../texts.ts';
import type { Environment } from './environment.ts';
import { askJson, SilentServer } from './http-client.ts';
import { placeWords } from './place-words.ts';
import { recordingToSend } from './recording-to-send.ts';
import type { Secrets } from './secrets.ts';
import { askServer, modelNamesIn } from './server-answer.ts';

/**
 * With status required, the compiler rejects a return in test that names none.
 */
type Verdict = AsrCompatTestResult & Required<Pick<AsrCompatTestResult, 'status'>>;

/**
 * The name of the key within the secrets; under another name, a key that is already saved would no
 * longer be found.
 */
const KEY = 'transcription';
/**
 * Counts for each request by itself, and test may make two.
 */
const TEST_SILENCE_MS = 10_000;
/** Where recordings are sent, below the server's address. */
const TRANSCRIPTIONS = 'audio/transcriptions';
/** How a server that takes recordings answers whoever sends none. */
const WANTS_A_RECORDING = [400, 405, 422];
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
  /** The key is saved after its server: one that is saved at the same moment would get it. */
  readonly #inTurn = createTurns();

  constructor(preferences: Preferences, environment: Environment, secrets: Secrets) {
    this.#preferences = preferences;
    this.#environment = environment;
    this.#secrets = secrets;
  }

  describe(): AsrOpenAiCompatConfig {
    const { base_url = '', model = '' } = this.#preferences.choices.transcription_server ?? {};
    // A sealed key that can't be opened reads as undefined, so has_key is false for it too.
    return { base_url, model, has_key: this.#secrets.get(KEY) !== undefined };
  }

  get configured() {
    // An empty address doesn't parse, so clearing the address is what switches the server off.
    return URL.canParse(this.describe().base_url.trim());
  }

  save = (server: { base_url: string; model: string }, key: string | undefined) =>
    this.#inTurn(() => this.#save(server, key));

  async #save(server: { base_url: string; model: string }, key: string | undefined) {
    const base_url = server.base_url.trim();
    // An empty address is let through, since that is how the server is removed.
    if (base_url && !/^https?:\/\//i.test(base_url))
      throw new Refusal(422, say('The address must begin with http:// or https://'));
    // This must come before the preferences change, while describe still gives the old address to
    // compare with, and before the new key is set, or that key would be the one forgotten.
    await this.#secrets.forgetElsewhere(KEY, this.describe().base_url, base_url);
    await this.#preferences.change({ transcription_server: { base_url, model: server.model.trim() } });
    // Without a new key the stored one stays, unless the step above has just dropped it.
    if (key) await this.#secrets.set(KEY, key);
    return this.describe();
  }

  async test(signal: AbortSignal): Promise<Verdict> {
    const { base_url, model } = this.describe();
    if (!this.configured) return { ok: false, status: 'not_configured' };
    try {
      const asking = { key: this.#secrets.get(KEY), signal, silenceMs: TEST_SILENCE_MS };
      const ask = (place: string) => askServer(this.#environment, base_url, place, asking);
      const listed = await ask('models');
      const listsNothing = listed.status === 404;
      // A server without a list of models is asked at the place for recordings instead, with a
      // plain GET. A 405 from there shows that the place exists, whereas a second 404 ends as an
      // error below.
      const { status, value, latencyMs } = listsNothing ? await ask(TRANSCRIPTIONS) : listed;
      const measured: Partial<AsrCompatTestResult> = { http_status: status, latency_ms: Math.round(latencyMs) };
      if (status === 401 || status === 403) return { ok: false, status: 'auth_failed', ...measured };
      // These statuses are good news only after that second question; a 400 to the request for the
      // list is an error.
      if (listsNothing && WANTS_A_RECORDING.includes(status)) return { ok: true, status: 'ok', ...measured };
      if (status !== 200)
        return {
          ok: false,
          status: 'error',
          detail: detailIn(value) ?? say('Status {{status}}', { status }),
          ...measured,
        };
      // The page of a website, or of a router, answers as well.
      if (!v.is(anyRecord, value))
        return {
          ok: false,
          status: 'error',
          detail: say('No transcription server answers at this address'),
          ...measured,
        };
      const names = modelNamesIn(value);
      // Some servers list nothing and work all the same.
      return {
        ok: true,
        status: 'ok',
        ...measured,
        model_found: names.length > 0 ? names.includes(transcriptionModel(model)) : undefined,
      };
    } catch (error) {
      // The caller has given up, which says nothing about the server, so no verdict is made of it.
      if (signal.aborted) throw error;
      return {
        ok: false,
        status: error instanceof SilentServer ? 'timeout' : 'unreachable',
        detail: plainWords(error),
      };
    }
  }

  /** Writes down the recording in a WAV file. */
  async transcribe(path: string, signal: AbortSignal, { names = '', language }: Hints = {}) {
    const { base_url, model } = this.describe();
    // Checked before the recording is read, and perhaps converted, for nothing.
    if (!this.configured) throw new Refusal(409, say('The transcription server is not set up yet'));
    const form = new FormData();
    form.append('file', await recordingToSend(path, signal));
    form.append('model', transcriptionModel(model));
    // Asks for segments with times as well as the text; placeWords needs them to place the words.
    form.append('response_format', 'verbose_json');
    if (names.trim()) form.append('prompt', names);
    if (language) form.append('language', language);
    // Response encodes the form and picks the boundary between its parts. The content type and the
    // bytes must both come from this one object, or the server couldn't split the body.
    const packed = new Response(form);
    const key = this.#secrets.get(KEY);
    // askServer would turn the body into JSON, so the form goes to askJson directly, and the
    // address is joined here in the same way.
    const { status, value } = await askJson(`${base_url.replace(/\/+$/, '')}/${TRANSCRIPTIONS}`, {
      method: 'POST',
      headers: {
        'content-type': packed.headers.get('content-type') ?? '',
        [HANDED_ON_HEADER]: '1',
        // Why it refuses is shown to people.
        'accept-language': languageInUse(),
        ...(key && { authorization: `Bearer ${key}` }),
      },
      body: new Uint8Array(await packed.arrayBuffer()),
      proxyFor: this.#environment.proxyFor,
      signal,
      silenceMs: WORK_SILENCE_MS,
    }).catch((error: unknown) => {
      // An aborted request leaves as the abort itself; whatever else goes wrong on the way becomes
      // a 502.
      signal.throwIfAborted();
      throw new Refusal(
        502,
        say('The transcription server cannot be reached: {{reason}}', { reason: plainWords(error) }),
        {},
        { cause: error },
      );
    });
    if (status !== 200)
      throw new Refusal(
        502,
        say('The transcription server refused: {{reason}}', { reason: detailIn(value) ?? `status ${status}` }),
        {},
        { cause: { status } },
      );
    // The length comes from the WAV file, not from the server. If none can be had it is 0, and
    // placeWords then caps the times at 0.
    return readTranscript(value, (await SoundFile.open(path, (sound) => sound.seconds)) ?? 0);
  }
}

/**
 * "1.5" becomes 1.5, while a lacking time, null or "abc" becomes 0, so an odd time doesn't cost
 * the segment its words.
 */
const seconds = v.optional(
  v.pipe(
    v.unknown(),
    v.transform((value) => Number(value) || 0),
  ),
  0,
);
/**
 * Only the text is indispensable: without it readTranscript refuses the whole answer, while a
 * missing language becomes an empty string.
 */
const spoken = v.object({
  text: v.string(),
  language: usually(v.string(), ''),
  segments: soundEntries(v.object({ start: seconds, end: seconds, text: usually(v.string(), '') })),
});

function readTranscript(value: unknown, length: number) {
  const answer = readAs(spoken, value);
  if (!answer) throw new Refusal(502, say('The transcription server answered without a text'));
  const text = answer.text.trim();
  return {
    text,
    language: codeOfNamed(answer.language),
    duration_s: length,
    segments: placeWords(text, answer.segments, length),
  };
}

/**
 * Servers put their reason either straight into error or into its message.
 */
const told = v.object({ error: v.union([v.string(), v.object({ message: v.string() })]) });

function detailIn(value: unknown) {
  const error = readAs(told, value)?.error;
  // Gives undefined for other shapes, so that callers can name the status instead, and cuts a long
  // reason to 300 characters.
  return (typeof error === 'string' ? error : error?.message)?.slice(0, 300);
}
