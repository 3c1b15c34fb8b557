import { readFileSync } from 'node:fs';
import { SUPPORTED_LOCALES } from '#page/i18n/locales.ts';
import * as spare from '#page/i18n/spare.ts';
import { catalogueFaults } from './catalogue-faults.ts';
import { flatten, type WantedText } from './catalogue-texts.ts';
import { english } from './english.ts';
import { batchOf, SPARE_BATCH, SPEECH_BATCH } from './batches.ts';
import {
  batchFile,
  givenEnglish,
  publishCatalogue,
  readCatalogue,
  readFollowed,
  readTexts,
  speechTexts,
  textsOf,
  translatedLanguages,
  writeCatalogue,
  writeFollowed,
  writeJson,
} from './catalogues.ts';
import { listDoubts } from './doubts.ts';
import { mergeTexts, textsDue } from './merging.ts';
import { sumOf } from './sum.ts';

const originals = flatten(english);
const spareKeys = flatten(spare);

/**
 * Any supported code but en passes, also that of a language without a catalogue, which then starts
 * as a draft.
 */
function checkLanguage(language: string | undefined): asserts language is string {
  const codes: readonly string[] = SUPPORTED_LOCALES.filter((code) => code !== 'en');
  if (!language || !codes.includes(language)) throw new Error(`Name one of these languages: ${codes.join(', ')}`);
}

/**
 * Speech and spare texts are sorted out first, because batchOf would put a key with no known
 * namespace into the last ordinary batch. A plural form goes where its source goes.
 */
const placeOf = ({ source }: WantedText) =>
  speechTexts.has(source) ? SPEECH_BATCH : spareKeys.has(source) ? SPARE_BATCH : batchOf(source);

function todo(language?: string, number?: string): void {
  checkLanguage(language);
  const due = textsDue(textsOf(language), readCatalogue(language));
  // Without a number, the lowest batch with work left is next. If nothing is due, Math.min() gives
  // Infinity, which no text matches, so the command ends at the check below.
  const batch = number ? Number(number) : Math.min(...due.map(([, text]) => placeOf(text)));
  const now = due.filter(([, text]) => placeOf(text) === batch);
  if (now.length === 0) return console.log(number ? `Batch ${number} is done.` : 'Every text is translated.');
  const file = batchFile(language, batch);
  // The keys stay whole here, not nested in groups. merge reads this file again through
  // givenEnglish, to know which English the translator had.
  writeJson(file, Object.fromEntries(now.map(([key, text]) => [key, text.english])));
  console.log(`${now.length} texts of batch ${batch} are in ${file}. In other batches: ${due.length - now.length}.`);
}

/** Files of one language, which is named first, or of several, with the texts of each under its code. */
function merge(...words: string[]): void {
  // A first word that isn't a .json file has to be a language code, and the keys in the files then
  // carry no code. If several files have the same key, the last one counts.
  if (!words[0]?.endsWith('.json')) {
    const [language, ...files] = words;
    checkLanguage(language);
    return take(language, new Map(files.flatMap((file) => [...readTexts(file)])));
  }
  const texts = words.flatMap((file) => [...readTexts(file)]);
  // The code is what stands before the first point: "xx.common.open" belongs to xx and is taken in
  // below as "common.open".
  const languages = new Set(texts.map(([key]) => key.split('.', 1)[0]!));
  // All codes are checked before the first language is written, so a wrong one leaves every
  // catalogue as it was.
  for (const language of languages) checkLanguage(language);
  for (const language of languages) {
    console.log(`\n${language}`);
    const own = texts.filter(([key]) => key.startsWith(`${language}.`));
    take(language, new Map(own.map(([key, text]) => [key.slice(language.length + 1), text])));
  }
}

/** Translations of what English no longer says. Of a changed sentence of the speech service, its successor may need them. */
const leftOver = (texts: ReadonlyMap<string, string>, wanted: ReadonlyMap<string, WantedText>) =>
  [...texts].filter(([key]) => !wanted.has(key));

function take(language: string, given: ReadonlyMap<string, string>): void {
  const wanted = textsOf(language);
  const unknown = [...given.keys()].filter((key) => !wanted.has(key));
  // Thrown before anything is written, so one unknown key turns down all that was given for this
  // language.
  if (unknown.length > 0) throw new Error(`Nothing was taken in. English has no ${unknown.join(', ')}`);

  const before = readCatalogue(language);
  const { isDraft } = before;
  const merged = mergeTexts(wanted, before, given, givenEnglish(language));
  // What people can choose follows the English together with all other languages.
  const catalogue = { isDraft, texts: merged.texts, followed: isDraft ? merged.followed : before.followed };
  const due = textsDue(wanted, catalogue).length;
  const faults = catalogueFaults(language, merged.texts, wanted);
  const isWhole = due + faults.length === 0;
  // Faults and due texts hold back a draft only. A catalogue that people can already choose is
  // saved with them, and they are listed.
  if (isDraft && isWhole) publishCatalogue(language, catalogue);
  else writeCatalogue(language, catalogue);
  // Goes through the texts from before the merge and prints their wording, so that it can still be
  // used for a successor.
  for (const [key, text] of leftOver(before.texts, wanted))
    console.log(`Removed, since English lacks it: ${key}: ${text}`);
  for (const fault of faults) console.log(fault);
  console.log(`Texts still to do: ${due}. Faults: ${faults.length}.`);
  if (isDraft && isWhole) console.log('The language is whole: people can choose it now.');
}

function doubts(language?: string): void {
  checkLanguage(language);
  // The page has to exist, or reading it throws. listDoubts takes the language's table of words
  // from it.
  const page = readFileSync(`docs/translating/${language}.md`, 'utf8');
  const lists = listDoubts(readCatalogue(language).texts, textsOf(language), page);
  for (const [title, lines] of Object.entries(lists)) console.log(`\n${title}: ${lines.length}\n${lines.join('\n')}`);
}

/** English texts that have changed since they were translated, with what the languages say now. */
function changed(): void {
  const followed = readFollowed();
  const catalogues = translatedLanguages().map(
    (language) => [language, textsOf(language), readCatalogue(language).texts] as const,
  );
  if (catalogues.length === 0) return console.log('There are no translations yet.');
  for (const [source, text] of originals) {
    // A text without a recorded sum differs as well, so new English texts are listed along with
    // changed ones.
    if (followed.get(source) === sumOf(text)) continue;
    console.log(`${source}: ${text}`);
    for (const [language, wanted, texts] of catalogues)
      for (const [key, original] of wanted)
        if (original.source === source) console.log(`  ${language} ${key}: ${texts.get(key) ?? ''}`);
  }
  for (const [language, wanted, texts] of catalogues)
    for (const [key, text] of leftOver(texts, wanted))
      console.log(`No longer in English: ${key}\n  ${language}: ${text}`);
}

/**
 * Replaces the whole record with the sums of today's English, after which changed lists no English
 * text until one changes again. It doesn't look at the translations, so they have to be brought up
 * to date first.
 */
const followed = () => writeFollowed(new Map([...originals].map(([key, text]) => [key, sumOf(text)])));

export const COMMANDS = { todo, merge, doubts, changed, followed };
