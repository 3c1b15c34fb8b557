import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import * as v from 'valibot';
import { JsonFile } from '#node/files/json-file.ts';
import { cutAt } from '#shared/utils/manuscript/tokens.ts';
import { growing, soundEntries, word } from '#shared/utils/stored.ts';
import { EVERY_LANGUAGE, type TaughtWord } from '#shared/wire/taught-words.ts';
import { findLanguage } from '../speech/languages.ts';
import { asPhones } from '../speech/script.ts';
import { notFound } from '../refusal.ts';
import { phrase, say } from '../texts.ts';
import { fromArpabet, spellPhones } from './phones.ts';
import { pronouncer, wordKey } from './pronouncer.ts';

/** A taught word as it is stored. */
const keptWord = growing({
  id: v.string(),
  term: v.string(),
  replacement: v.string(),
  type: word<TaughtWord['type']>(),
  language: v.string(),
  enabled: v.boolean(),
  /** The saved voice that alone says it so. */
  profile_id: v.nullish(v.string(), null),
});
export type KeptWord = v.InferOutput<typeof keptWord>;

/** Who speaks, and in which language: without one only the words for all languages count. */
export interface Speaking {
  language?: string | undefined;
  /** A saved voice, which has words of its own. */
  speaker?: string | undefined;
}

/** In a text, how a word is to be said this once: `[[word|respelling]]`. */
const ONCE = /\[\[([^[\]|]+)\|([^[\]]+)\]\]/g;

/** The text as it is to be read by people. */
export const withoutRespellings = (text: string): string => text.replaceAll(ONCE, '$1');

const codeOf = (language: string) => (findLanguage(language)?.code ?? language.toLowerCase()).split('-')[0]!;

export const isLanguage = (language: string) => language === EVERY_LANGUAGE || findLanguage(language) !== undefined;

/** Whether any voice can ever say it so. */
export const isSayable = ({ replacement, language }: Pick<KeptWord, 'replacement' | 'language'>) =>
  replacement.trim() !== '' && isLanguage(language);

const concerns = (word: KeptWord, language: string | undefined) =>
  word.language === EVERY_LANGUAGE || (language !== undefined && codeOf(word.language) === codeOf(language));

const nameOf = ({ term, language, profile_id }: KeptWord) =>
  JSON.stringify([wordKey(term), language === EVERY_LANGUAGE ? language : codeOf(language), profile_id]);

/** In a Japanese text, hiragana would be taken for words and particles where they happen to stand so. */
const inKatakana = (respelling: string) =>
  respelling.replaceAll(/[ぁ-ゖ]/g, (kana) => String.fromCharCode(kana.charCodeAt(0) + 0x60));

type Aim = 'spoken' | 'spelt' | 'shown';

const respellerFor = (language: string | undefined, aim: Aim) =>
  aim === 'spoken' && language && codeOf(language) === 'ja' ? inKatakana : (respelling: string) => respelling;

/** The words that the user has taught, and how each is said. */
export class Dictionary {
  readonly #file: JsonFile<KeptWord[]>;
  /** Made from the words as they were then. */
  #sayers = { words: [] as KeptWord[], made: new Map<string, (text: string) => string>() };

  constructor(dataDir: string) {
    this.#file = new JsonFile(join(dataDir, 'pronunciation', 'words.json'), [], soundEntries(keptWord), {
      holds: phrase('pronunciations'),
    });
  }

  /** The words of one voice, or those for all of them. */
  wordsOf = (speaker: string | null): KeptWord[] => this.#file.value.filter(({ profile_id }) => profile_id === speaker);

  /** A word that is taught again is said as the newer entry has it. */
  async teach(words: readonly Omit<KeptWord, 'id'>[], { insteadOf }: { insteadOf?: string | null } = {}) {
    const added = new Map(words.map((word) => ({ id: randomUUID(), ...word })).map((word) => [nameOf(word), word]));
    await this.#file.change((known) => {
      const kept = insteadOf === undefined ? known : known.filter(({ profile_id }) => profile_id !== insteadOf);
      // Even a full disk lets a voice go that has no words of its own.
      if (added.size === 0 && kept.length === known.length) return known;
      return [...kept.filter((word) => !added.has(nameOf(word))), ...added.values()];
    });
    return [...added.values()];
  }

  find(id: string): KeptWord {
    const found = this.#file.value.find((word) => word.id === id);
    if (!found) throw notFound(say('Word not found'));
    return found;
  }

  async enable(id: string, enabled: boolean): Promise<KeptWord> {
    await this.#file.change((words) => words.map((word) => (word.id === id ? { ...word, enabled } : word)));
    return this.find(id);
  }

  async forget(id: string) {
    this.find(id);
    await this.#file.change((words) => words.filter((word) => word.id !== id));
  }

  /** The text as it is handed to the synthesizer. */
  say = (text: string, speaking: Speaking): string => this.#replace(text, speaking, 'spoken');

  /** The same in letters alone: words whose sounds were taught stay as they are written. */
  spell = (text: string, speaking: Speaking): string => this.#replace(text, speaking, 'spelt');

  /** The same as people can read it. */
  show = (text: string, speaking: Speaking): string => this.#replace(text, speaking, 'shown');

  #replace(text: string, speaking: Speaking, aim: Aim) {
    const say = this.#sayerFor(speaking, aim);
    const respell = respellerFor(speaking.language, aim);
    return [...cutAt(text, ONCE)].map(([before, once]) => say(before) + respell(once?.[2] ?? '')).join('');
  }

  #sayerFor({ language, speaker }: Speaking, aim: Aim) {
    const all = this.#file.value;
    if (this.#sayers.words !== all) this.#sayers = { words: all, made: new Map() };
    const { made } = this.#sayers;
    const key = JSON.stringify([language, speaker, aim]);
    const known = made.get(key);
    if (known) return known;
    const isEnglish = !language || codeOf(language) === 'en';
    const respell = respellerFor(language, aim);
    const sound = ({ type, replacement }: KeptWord) => {
      if (aim === 'shown' || type === 'respelling') return respell(replacement);
      return asPhones(spellPhones(type === 'cmu' ? fromArpabet(replacement) : replacement, isEnglish));
    };
    // A voice's own words go before those of a language, and these before those of all languages.
    const rank = (word: KeptWord) => Number(word.profile_id !== null) * 2 + Number(word.language !== EVERY_LANGUAGE);
    const words = all
      .filter((word) => aim !== 'spelt' || word.type === 'respelling')
      .filter((word) => word.enabled && isSayable(word) && concerns(word, language))
      .filter(({ profile_id }) => profile_id === null || profile_id === speaker)
      .toSorted((one, other) => rank(one) - rank(other));
    const sayer = pronouncer(Object.fromEntries(words.map((word) => [word.term, sound(word)])), {
      tellsCapitals: true,
    });
    made.set(key, sayer);
    return sayer;
  }
}
