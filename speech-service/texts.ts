import { AsyncLocalStorage } from 'node:async_hooks';
import { matchLocale } from '#shared/utils/match-locale.ts';

/** By the English text. What it lacks is said in English. */
type Texts = Readonly<Record<string, string>>;

/** English that stands in a list and is said later, to each in their own language. */
export type Phrase = string & { readonly isPhrase: true };

type Names<Text> = Text extends `${string}{{${infer Name}}}${infer Rest}` ? Name | Names<Rest> : never;
type Values<Text> = [Names<Text>] extends [never] ? [] : [values: { readonly [Name in Names<Text>]: string | number }];

interface Language {
  readonly code: string;
  readonly texts: Texts;
}

/** Work keeps the language of whoever began it, however long it takes. */
const current = new AsyncLocalStorage<Language | undefined>();

const files = import.meta.glob<{ default: Texts }>('./texts/*.json');
const codeOf = (file: string) => file.slice('./texts/'.length, -'.json'.length);

/** Marks a text of a list, for `say` to translate once somebody asks for it. */
export const phrase = (english: string): Phrase => english as Phrase;

/** A text that people read. It stands here in English, whole, and goes out in the language of whoever asked. */
export function say<const Text extends string>(
  english: string extends Text ? never : Text,
  ...[values]: Values<Text>
): string {
  const texts = current.getStore()?.texts;
  const text = texts && Object.hasOwn(texts, english) ? texts[english]! : english;
  if (!values) return text;
  return text.replaceAll(/\{\{(\w+)\}\}/g, (place, name: string) =>
    String((values as Readonly<Record<string, string | number>>)[name] ?? place),
  );
}

/** The languages of a caller, the one that they like best first. */
const readWishes = (header: string) =>
  header
    .split(',')
    .map((wish) => {
      const [tag = '', ...more] = wish.split(';');
      const weight = more.map((part) => /^\s*q=([\d.]+)\s*$/.exec(part)?.[1]).find(Boolean);
      return { tag: tag.trim(), weight: Number(weight ?? 1) };
    })
    .toSorted((a, b) => b.weight - a.weight)
    .map(({ tag }) => tag);

/** Does what is asked for in a language that the caller accepts, or in English. */
export async function inLanguageOf<Result>(
  accepted: string | undefined,
  more: Readonly<Record<string, Texts>>,
  work: () => Result,
): Promise<Awaited<Result>> {
  const codes = ['en', ...Object.keys(more), ...Object.keys(files).map(codeOf)];
  const wanted = readWishes(accepted ?? '').map((tag) => matchLocale(tag, codes));
  const code = wanted.find(Boolean) ?? 'en';
  // A translation that can't be read leaves the work itself alone.
  const texts = more[code] ?? (await files[`./texts/${code}.json`]?.().catch(() => undefined))?.default;
  return await current.run(texts && { code, texts }, work);
}

/** For what works in another thread or process, where the language has to be told. */
export const languageInUse = (): string | undefined => current.getStore()?.code;
