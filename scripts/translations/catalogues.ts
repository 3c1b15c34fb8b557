import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { flatten, nest, wantedTexts, type Texts, type WantedText } from './catalogue-texts.ts';
import { english } from './english.ts';
import type { Work } from './merging.ts';
// @ts-expect-error Plain JavaScript, since it also runs before anything is installed.
import { speechTexts as readSpeechTexts } from '../speech-texts.mjs';

const LOCALES = 'src/renderer/src/i18n/locales';
const SPEECH = 'speech-service/texts';
/** By key, the English that all translations follow, as a short sum. */
const FOLLOWED = 'src/renderer/src/i18n/followed.json';

/** What the speech service says: its English texts are their own keys. */
export const speechTexts = new Set(readSpeechTexts() as string[]);

/** Every text of a language, by key. */
export const textsOf = (language: string): Map<string, WantedText> =>
  new Map([
    ...wantedTexts(language, english),
    ...[...speechTexts].map((text) => [text, { english: text, source: text }] as const),
  ]);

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

/** What a translator is given to do: English texts by key. */
export const batchFile = (language: string, batch: number) => draftFile(language, `todo-${batch}`);

/** The English that the translator was given, which may have changed before the translations arrive. */
export function givenEnglish(language: string): Map<string, string> {
  const folder = `drafts/${language}`;
  const files = existsSync(folder) ? readdirSync(folder).filter((file) => /^todo-\d+\.json$/.test(file)) : [];
  return new Map(files.flatMap((file) => [...readTexts(`${folder}/${file}`)]));
}

export interface Catalogue extends Work {
  isDraft: boolean;
}

const filesOf = (language: string, isDraft: boolean) =>
  isDraft
    ? { page: draftFile(language, 'page'), speech: draftFile(language, 'speech') }
    : { page: `${LOCALES}/${language}.json`, speech: `${SPEECH}/${language}.json` };

export const readFollowed = () => readTexts(FOLLOWED);

export function readCatalogue(language: string): Catalogue {
  const isDraft = !existsSync(filesOf(language, false).page);
  const { page, speech } = filesOf(language, isDraft);
  return {
    isDraft,
    texts: new Map([...readTexts(page), ...readTexts(speech)]),
    followed: isDraft ? readTexts(draftFile(language, 'followed')) : readFollowed(),
  };
}

/** The sums stand one in a line and in the order of their keys, so that changes by several people go together. */
export const writeFollowed = (followed: ReadonlyMap<string, string>, file = FOLLOWED) =>
  writeJson(file, Object.fromEntries([...followed].toSorted(([one], [other]) => (one < other ? -1 : 1))));

export function writeCatalogue(language: string, { isDraft, texts, followed }: Catalogue): void {
  const { page, speech } = filesOf(language, isDraft);
  writeJson(page, nest([...texts].filter(([key]) => !speechTexts.has(key))));
  writeJson(speech, Object.fromEntries([...texts].filter(([key]) => speechTexts.has(key))));
  if (isDraft) writeFollowed(followed, draftFile(language, 'followed'));
}

/** A whole catalogue goes where people can choose it. */
export function publishCatalogue(language: string, catalogue: Catalogue): void {
  if (translatedLanguages().length === 0) writeFollowed(catalogue.followed);
  writeCatalogue(language, { ...catalogue, isDraft: false });
  for (const file of [...Object.values(filesOf(language, true)), draftFile(language, 'followed')])
    rmSync(file, { force: true });
}
