import { SUPPORTED_LOCALES } from '#page/i18n/locales.ts';
import * as spare from '#page/i18n/spare.ts';
import { catalogueFaults } from '#tests/support/catalogue-faults.ts';
import { flatten, type WantedText } from '#tests/support/catalogue-texts.ts';
import { english } from '#tests/support/english.ts';
import { batchOf, SPARE_BATCH, SPEECH_BATCH } from './batches.ts';
import {
  batchFile,
  givenEnglish,
  publishCatalogue,
  readCatalogue,
  readFollowed,
  readTexts,
  speechTexts,
  sumOf,
  textsOf,
  translatedLanguages,
  writeCatalogue,
  writeFollowed,
  writeJson,
  type Catalogue,
} from './catalogues.ts';

const originals = flatten(english);
const spareKeys = flatten(spare);

function checkLanguage(language: string | undefined): asserts language is string {
  const codes: readonly string[] = SUPPORTED_LOCALES.filter((code) => code !== 'en');
  if (!language || !codes.includes(language)) throw new Error(`Name one of these languages: ${codes.join(', ')}`);
}

/** What the language lacks, and what no longer says what the English says. */
function textsDue(language: string, { texts, followed }: Catalogue): [key: string, text: WantedText][] {
  const isFollowed = ({ source, english: text }: WantedText) =>
    speechTexts.has(source) || followed.get(source) === sumOf(text);
  return [...textsOf(language)].filter(([key, text]) => !text.repeats && !(texts.has(key) && isFollowed(text)));
}

const placeOf = ({ source }: WantedText) =>
  speechTexts.has(source) ? SPEECH_BATCH : spareKeys.has(source) ? SPARE_BATCH : batchOf(source);

function todo(language?: string, number?: string): void {
  checkLanguage(language);
  const due = textsDue(language, readCatalogue(language));
  const batch = number ? Number(number) : Math.min(...due.map(([, text]) => placeOf(text)));
  const now = due.filter(([, text]) => placeOf(text) === batch);
  if (now.length === 0) return console.log(number ? `Batch ${number} is done.` : 'Every text is translated.');
  const file = batchFile(language, batch);
  writeJson(file, Object.fromEntries(now.map(([key, text]) => [key, text.english])));
  console.log(`${now.length} texts of batch ${batch} are in ${file}. In other batches: ${due.length - now.length}.`);
}

function merge(language?: string, ...files: string[]): void {
  checkLanguage(language);
  const wanted = textsOf(language);
  const given = new Map(files.flatMap((file) => [...readTexts(file)]));
  const unknown = [...given.keys()].filter((key) => !wanted.has(key));
  if (unknown.length > 0) throw new Error(`Nothing was taken in. English has no ${unknown.join(', ')}`);

  const { isDraft, ...before } = readCatalogue(language);
  const sources = givenEnglish(language);
  const followed = new Map(before.followed);
  const texts = new Map<string, string>();
  for (const [key, { english: text, source, repeats }] of wanted) {
    const now = given.get(key) ?? (repeats && given.get(repeats));
    const translation = now ?? before.texts.get(key);
    if (translation !== undefined) texts.set(key, translation);
    if (isDraft && now !== undefined && !speechTexts.has(key)) followed.set(source, sumOf(sources.get(key) ?? text));
  }
  const catalogue = { isDraft, texts, followed };
  const due = textsDue(language, catalogue).length;
  const faults = catalogueFaults(language, texts, wanted);
  const isWhole = due + faults.length === 0;
  if (isDraft && isWhole) publishCatalogue(language, catalogue);
  else writeCatalogue(language, catalogue);
  for (const fault of faults) console.log(fault);
  console.log(`Texts still to do: ${due}. Faults: ${faults.length}.`);
  if (isDraft && isWhole) console.log('The language is whole: people can choose it now.');
}

/** English texts that have changed since they were translated, with what the languages say now. */
function changed(): void {
  const followed = readFollowed();
  const catalogues = translatedLanguages().map(
    (language) => [language, textsOf(language), readCatalogue(language).texts] as const,
  );
  for (const [source, text] of originals) {
    if (followed.get(source) === sumOf(text)) continue;
    console.log(`${source}: ${text}`);
    for (const [language, wanted, texts] of catalogues)
      for (const [key, original] of wanted)
        if (original.source === source) console.log(`  ${language} ${key}: ${texts.get(key) ?? ''}`);
  }
}

const followed = () => writeFollowed(new Map([...originals].map(([key, text]) => [key, sumOf(text)])));

export const COMMANDS = { todo, merge, changed, followed };
