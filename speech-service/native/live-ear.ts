import { cutSpeech } from '../hearing/cut-speech.ts';
import { isSpoken, SpeechFinder, type Stretch } from '../hearing/detector.ts';
import { GrowingSound } from './growing-sound.ts';
import { later, listenSurely } from './listen-surely.ts';
import { type Following, type Listener, LONGEST_S, type Said, type Sound } from './ports.ts';

export type News =
  /** What has been said to its end. */
  | { settled: Said }
  /** The words so far of who is still speaking. */
  | { partial: string }
  /** Somebody spoke, and nothing was understood. The words that may have shown of it stand for nothing else. */
  | { missed: Stretch };

interface Wish {
  /** What is said while it is still being loaded isn't lost. */
  listener: Listener | Promise<Listener>;
  sampleRate: number;
  language?: string | undefined;
  signal: AbortSignal;
  tell: (news: News) => void;
}

/** With what is around it. Less is a breath, or a knock against the table. */
const SENTENCE_S = 1.1;
/** Words show so soon after they were said. */
const LOOK_S = 0.3;
/** An engine that can't follow hears the sentence again and again. */
const AGAIN_S = 1;
const PAUSE_S = 0.5;
/** Of who speaks on and on a part ends between two words: a cut at the longest length would go through one. */
const PART = { after: 12, pause: 0.2 };
/** A word begins before it is loud enough to be found. */
const AROUND_S = 0.3;
/** Speech that has just begun isn't found yet. */
const KEPT_S = 1;

/** Understands somebody who is still speaking, with whatever engine there is. */
export class LiveEar {
  /** Fulfilled once everything has been heard up to the end. */
  readonly over: Promise<void>;
  readonly #wish: Wish;
  #listener!: Listener;
  readonly #sound: GrowingSound;
  #ended = false;
  #wake = () => {};
  /** What was said before this second is settled. */
  #settledTo = 0;
  #partial = '';
  /** The sentence that is being followed, and up to which second. */
  #following: (Following & { to: number }) | undefined;
  /** When the sentence was last heard as a whole, and the seconds that it took. */
  #lastGlance = { at: 0, took: 0 };

  constructor(wish: Wish) {
    this.#wish = wish;
    this.#sound = new GrowingSound(wish.sampleRate);
    wish.signal.addEventListener('abort', () => this.#wake(), { once: true });
    this.over = this.#begin();
    // Hanging up doesn't wait for it.
    this.over.catch(() => {});
  }

  hear(samples: Float32Array) {
    this.#sound.add(samples);
    this.#wake();
  }

  end() {
    this.#ended = true;
    this.#wake();
  }

  async #begin() {
    // First of all: a listener that fails while nobody waits for it would end the service.
    this.#listener = await this.#wish.listener;
    await SpeechFinder.open(PAUSE_S, (finder) => this.#listen(finder));
  }

  async #listen(finder: SpeechFinder) {
    for (let heardTo = 0; ;) {
      while (!this.#ended && !this.#wish.signal.aborted && this.#sound.seconds - heardTo < LOOK_S)
        await new Promise<void>((resolve) => {
          this.#wake = resolve;
        });
      this.#wish.signal.throwIfAborted();
      const isLast = this.#ended;
      const now = this.#sound.seconds;
      finder.hear(this.#sound.read(heardTo, now), this.#sound.sampleRate);
      heardTo = now;
      const sentences = finder.stretches.filter(({ end }) => end > this.#settledTo);
      for (const [i, sentence] of sentences.entries()) {
        const isLong = now - Math.max(this.#settledTo, sentence.start) > PART.after;
        const pause = isLong ? PART.pause : PAUSE_S;
        const isOver = isLast || i < sentences.length - 1 || now - sentence.end >= pause;
        await this.#look(sentence, now, isOver);
      }
      if (isLast) return;
      this.#sound.forgetUntil(Math.max(this.#settledTo, (sentences.at(-1)?.start ?? now) - KEPT_S));
    }
  }

  async #look(sentence: Stretch, now: number, isOver: boolean) {
    const start = Math.max(this.#settledTo, sentence.start - AROUND_S);
    if (isOver) return this.#settle(start, Math.min(now, sentence.end + AROUND_S));
    if (now - start < LONGEST_S) return this.#glance(start, now);
    const [first] = cutSpeech(this.#sound, { start, end: now }, LONGEST_S / 2);
    // What is followed can't be taken back.
    return this.#settle(start, this.#following ? now : first!.end);
  }

  /** The words so far. They may fail: the sentence is heard again at its end. */
  async #glance(start: number, now: number) {
    const heard = await this.#hearSoFar(start, now).catch(() => {
      this.#wish.signal.throwIfAborted();
      this.#following = undefined;
      return undefined;
    });
    if (heard !== undefined) this.#tellPartial(heard);
  }

  async #hearSoFar(start: number, now: number) {
    const { language } = this.#wish;
    const following = this.#follow(start);
    if (following) {
      const more = this.#sound.read(following.to, now);
      following.to = now;
      return following.hear({ samples: more, sampleRate: this.#sound.sampleRate });
    }
    const { at, took } = this.#lastGlance;
    // A slow engine would be busy with half a sentence when its end is to be heard.
    if (now - Math.max(at, start) < Math.max(AGAIN_S, 2 * took)) return undefined;
    const began = performance.now();
    const sound = { samples: this.#sound.read(start, now), sampleRate: this.#sound.sampleRate };
    const { lines } = await this.#listener.listen(sound, { language });
    this.#lastGlance = { at: now, took: (performance.now() - began) / 1000 };
    return lines.map(({ text }) => text).join(' ');
  }

  #follow(start: number) {
    const begin = () => this.#listener.follow && Object.assign(this.#listener.follow(), { to: start });
    return (this.#following ??= begin());
  }

  async #settle(start: number, end: number) {
    const { language, tell } = this.#wish;
    const sound = { samples: this.#sound.read(start, end), sampleRate: this.#sound.sampleRate, start };
    const followed = await this.#endFollowing(start, end);
    const { lines } = followed ?? (await listenSurely(this.#listener, sound, language));
    this.#settledTo = end;
    if (lines.length === 0 && (this.#partial || isSentence(sound))) tell({ missed: { start, end } });
    for (const line of lines) tell({ settled: line });
    this.#tellPartial('');
  }

  async #endFollowing(start: number, end: number) {
    const following = this.#follow(start);
    this.#following = undefined;
    if (!following) return undefined;
    try {
      const rest = this.#sound.read(following.to, end);
      if (rest.length > 0) await following.hear({ samples: rest, sampleRate: this.#sound.sampleRate });
      return later(await following.end(), start);
    } catch {
      this.#wish.signal.throwIfAborted();
      return undefined;
    }
  }

  #tellPartial(partial: string) {
    if (partial !== this.#partial) this.#wish.tell({ partial });
    this.#partial = partial;
  }
}

/** What isn't understood may be no speech at all. */
const isSentence = ({ samples, sampleRate }: Sound) =>
  samples.length / sampleRate >= SENTENCE_S && isSpoken(samples, sampleRate);
