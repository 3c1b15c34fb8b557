import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { flatten, nest, type Texts } from '#tests/support/catalogue-texts.ts';

const LOCALES = 'src/renderer/src/i18n/locales';
/** By key, the English that all translations follow, as a short sum. */
const FOLLOWED = 'src/renderer/src/i18n/followed.json';

export const sumOf = (text: string) => createHash('sha256').update(text).digest('hex').slice(0, 8);

const readJson = (file: string): Texts => (existsSync(file) ? (JSON.parse(readFileSync(file, 'utf8')) as Texts) : {});

/** A file of translations or English texts, with full keys or in groups. */
export const readTexts = (file: string) => flatten(readJson(file));

export function writeJson(file: string, value: object): void {
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, `${JSON.stringify(value, null, 2)}\n`);
}

/** The languages that people can choose. */
export const translatedLanguages = () =>
  readdirSync(LOCALES)
    .filter((file) => file.endsWith('.json'))
    .map((file) => file.replace('.json', ''));

/** Where a language's work lies until its catalogue is whole: the menu would show it at once. */
const draftFile = (language: string, name: string) => `drafts/${language}/${name}.json`;
const committedFile = (language: string) => `${LOCALES}/${language}.json`;

/** What a translator is given to do: English texts by key. */
export const batchFile = (language: string, batch: number) => draftFile(language, `todo-${batch}`);

/** The English that the translator was given, which may have changed before the translations arrive. */
export function givenEnglish(language: string): Map<string, string> {
  const folder = `drafts/${language}`;
  const files = existsSync(folder) ? readdirSync(folder).filter((file) => /^todo-\d+\.json$/.test(file)) : [];
  return new Map(files.flatMap((file) => [...readTexts(`${folder}/${file}`)]));
}

export interface Catalogue {
  isDraft: boolean;
  texts: Map<string, string>;
  /** By key, the English that the texts follow, as a short sum. */
  followed: Map<string, string>;
}

export const readFollowed = () => readTexts(FOLLOWED);

export function readCatalogue(language: string): Catalogue {
  const isDraft = !existsSync(committedFile(language));
  return {
    isDraft,
    texts: readTexts(isDraft ? draftFile(language, 'texts') : committedFile(language)),
    followed: isDraft ? readTexts(draftFile(language, 'followed')) : readFollowed(),
  };
}

/** The sums stand one in a line and in the order of their keys, so that changes by several people go together. */
export const writeFollowed = (followed: Map<string, string>, file = FOLLOWED) =>
  writeJson(file, Object.fromEntries([...followed].toSorted(([one], [other]) => (one < other ? -1 : 1))));

export function writeCatalogue(language: string, { isDraft, texts, followed }: Catalogue): void {
  writeJson(isDraft ? draftFile(language, 'texts') : committedFile(language), nest(texts));
  if (isDraft) writeFollowed(followed, draftFile(language, 'followed'));
}

/** A whole catalogue goes where people can choose it. */
export function commitCatalogue(language: string, catalogue: Catalogue): void {
  if (translatedLanguages().length === 0) writeFollowed(catalogue.followed);
  writeCatalogue(language, { ...catalogue, isDraft: false });
  for (const name of ['texts', 'followed']) rmSync(draftFile(language, name), { force: true });
}
