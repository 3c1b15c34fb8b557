import type { Service } from '../service.ts';
import { LINE_RATE } from '../sound/rates.ts';
import { formatOf, readSamples } from '../sound/wav.ts';
import { openLiveEar } from '../studio/live-ear.ts';
import { say } from '../texts.ts';
import { UNKNOWN_WORDS } from './agent-words.ts';

const FORMAT = formatOf(16, LINE_RATE);
/** Last words are still understood after the line has ended, but nobody waits longer for them. */
const PATIENCE_MS = 20_000;

/** One thing that somebody says on the phone, while they say it. */
export class Remark {
  readonly #ear: ReturnType<typeof openLiveEar>['ear'];
  readonly #hangUp = new AbortController();
  readonly #settled: string[] = [];
  #missed = false;
  /** So many samples were heard. */
  #heard = 0;

  /** `tell` gets the words so far. */
  constructor(service: Service, tell: (words: string) => void) {
    const { ear } = openLiveEar(service, {
      sampleRate: LINE_RATE,
      signal: this.#hangUp.signal,
      tell: (news) => {
        if ('missed' in news) this.#missed = true;
        if ('settled' in news) this.#settled.push(news.settled.text);
        if ('partial' in news) tell([...this.#settled, news.partial].filter(Boolean).join(' '));
      },
    });
    this.#ear = ear;
  }

  /** All that was said since it began. */
  hear(sound: Int16Array) {
    const more = sound.subarray(this.#heard);
    this.#heard = sound.length;
    this.#ear.hear(readSamples(Buffer.from(more.buffer, more.byteOffset, more.byteLength), FORMAT));
  }

  /** Its words; none when it was only noise. */
  async end(): Promise<string> {
    const limit = setTimeout(() => this.#hangUp.abort(new Error(say('This took too long'))), PATIENCE_MS);
    this.#ear.end();
    await this.#ear.over.finally(() => clearTimeout(limit));
    return this.#settled.join(' ') || (this.#missed ? UNKNOWN_WORDS : '');
  }
}
