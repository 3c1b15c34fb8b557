import { AsyncLocalStorage } from 'node:async_hooks';
import { heldTogether } from '#shared/utils/held-together.ts';
import { listComma } from '#shared/utils/list-comma.ts';
import { matchLocale } from '#shared/utils/match-locale.ts';
import { plainWords as wordsOf } from '#shared/utils/plain-words.ts';

/** By the English text. What it lacks is said in English. */
export type Texts = Readonly<Record<string, string>>;

type Names<Text> = Text extends `${string}{{${infer Name}}}${infer Rest}` ? Name | Names<Rest> : never;
type Values<Text> = [Names<Text>] extends [never] ? [] : [values: { readonly [Name in Names<Text>]: string | number }];

interface Language {
  readonly code: string;
  readonly texts: Texts;
  /** Whoever began the work has named it. */
  readonly isWished: boolean;
}

const ENGLISH: Language = { code: 'en', texts: {}, isWished: false };

/** Work keeps the language of whoever began it, however long it takes. */
const current = new AsyncLocalStorage<Language>();
/** Of work that nobody asked for, such as a call that comes in. */
let usual = ENGLISH;
const language = () => current.getStore() ?? usual;

const files = import.meta.glob<{ default: Texts }>('./texts/*.json');
const codeOf = (file: string) => file.slice('./texts/'.length, -'.json'.length);
/** A translation that can't be read leaves the work itself alone. */
const textsOf = async (code: string): Promise<Texts> =>
  (await files[`./texts/${code}.json`]?.().catch(() => undefined))?.default ?? ENGLISH.texts;

type Given = Readonly<Record<string, string | number>>;

/** What was said last, with the English text that it came from. */
const lately = new Map<string, string>();
const REMEMBERED = 50;

/** A text that has just been said, in English and without the names and words that were put into it: the log has none. */
export const withoutValues = (said: string): string | undefined => lately.get(said);

const RIGHT_TO_LEFT = /[\p{Script=Arabic}\p{Script=Hebrew}]/u;

function translate(english: string, values: Given = {}): string {
  const { texts } = language();
  const text = Object.hasOwn(texts, english) ? texts[english]! : english;
  const isRightToLeft = RIGHT_TO_LEFT.test(text);
  const said = text.replaceAll(/\{\{(\w+)\}\}/g, (place, name: string) => {
    const value = values[name] ?? place;
    return isRightToLeft && typeof value === 'string' && !RIGHT_TO_LEFT.test(value)
      ? heldTogether(value)
      : String(value);
  });
  lately.delete(said);
  lately.set(said, english);
  if (lately.size > REMEMBERED) lately.delete(lately.keys().next().value!);
  return said;
}

/** A text that people read. It stands here in English, whole, and goes out in the language of whoever asked. */
export const say = <const Text extends string>(
  english: string extends Text ? never : Text,
  ...[values]: Values<Text>
): string => translate(english, values);

/** Marks a text of a list, which `sayPhrase` says each time that somebody asks. */
export { phrase } from '#shared/utils/phrase.ts';

/** A text of a list; those that aren't marked are names, the same in every language. */
export const sayPhrase: (english: string, values?: Given) => string = translate;

/** An entry of a list for whoever asked: these of its fields are texts. */
export function sayIn<Entry extends object>(entry: Entry, ...fields: readonly (keyof Entry)[]): Entry {
  const said = { ...entry };
  for (const field of fields) {
    const text = entry[field];
    if (typeof text === 'string') said[field] = translate(text) as Entry[keyof Entry];
  }
  return said;
}

/** Things of one kind, such as names, in one text. */
export const sayList = (things: readonly string[]): string => things.join(listComma(languageInUse()));

/** With one decimal, behind the sign that the language has for it. */
export const sayFigure = (value: number): string =>
  value.toLocaleString(languageInUse(), {
    minimumFractionDigits: 1,
    maximumFractionDigits: 1,
    useGrouping: false,
    numberingSystem: 'latn',
  });

/** What a person is told of an error. */
export const plainWords = (error: unknown): string => wordsOf(error, translate);

/** More languages than anybody speaks cost time, and nothing else. */
const MOST_WISHES = 10;

/** The languages of a caller, the one that they like best first. Of no weight is what they don't want. */
const readWishes = (header: string) =>
  header
    .split(',', MOST_WISHES)
    .map((wish) => {
      const [tag = '', ...more] = wish.split(';');
      const weight = more.map((part) => /^\s*q=([\d.]+)\s*$/.exec(part)?.[1]).find(Boolean);
      return { tag: tag.trim(), weight: Number(weight ?? 1) };
    })
    .filter(({ weight }) => weight > 0)
    .toSorted((a, b) => b.weight - a.weight)
    .map(({ tag }) => tag);

/** Does what is asked for in a language that the caller accepts, or in English. */
export async function inLanguageOf<Result>(
  accepted: string | undefined,
  more: Readonly<Record<string, Texts>>,
  work: () => Result,
): Promise<Awaited<Result>> {
  const codes = ['en', ...Object.keys(more), ...Object.keys(files).map(codeOf)];
  const wished = readWishes(accepted ?? '')
    .map((tag) => matchLocale(tag, codes))
    .find(Boolean);
  const code = wished ?? 'en';
  const texts = more[code] ?? (await textsOf(code));
  return await current.run({ code, texts, isWished: wished !== undefined }, work);
}

/** The texts of all languages, one after the other: other work goes on between them. */
export async function* everyLanguage(): AsyncGenerator<Texts> {
  for (const file of Object.keys(files)) yield await textsOf(codeOf(file));
}

/** They stay in memory: an update takes their files away while this version still runs. */
export async function readEveryLanguage(): Promise<void> {
  for (const file of Object.keys(files)) await textsOf(codeOf(file));
}

export const textsInUse = (): Texts => language().texts;

export const inEnglish = <Result>(work: () => Result): Result => current.run(ENGLISH, work);

/** For what works in another thread or process, where the language has to be told. */
export const languageInUse = (): string => language().code;

/** What nobody asks for is said in the language of this work from now on. Gives its code when that is news. */
export function becomeUsual(): string | undefined {
  const { code, isWished } = language();
  if (!isWished || code === usual.code) return undefined;
  usual = language();
  return code;
}
