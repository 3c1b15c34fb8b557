/*
 * Compares the sample story and book across languages by their structure: the texts go through the
 * script parser and the cast builder, and what remains is indexes and marks, so translations may
 * differ in words but not in who speaks where. The interface language and the query cache both
 * decide what sampleText returns, and the tests share them, so they are put back after each test.
 */
import { afterEach, expect, test } from 'vitest';
import { setAppLanguage, SUPPORTED_LOCALES, tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { buildAutoCast } from '#page/lib/longform/auto-cast.ts';
import { sampleText } from '#page/lib/longform/sample-text.ts';
import { parseCastNames } from '#page/lib/longform/script-analysis.ts';
import { parseScript } from '#page/lib/longform/speakers/parse-script.ts';

afterEach(async () => {
  queryClient.clear();
  await setAppLanguage('en');
});

/**
 * Without the m flag, ^ matches at the start of the string alone, so a heading mark is found when
 * a single line is passed, not within a whole text.
 */
const marksOf = (text: string) => text.match(/^# |\[[^\]]+\]/g) ?? [];

/** All that the samples have besides their words: who speaks each line, and its marks. */
function formOfSamples() {
  const { cast, tracks } = buildAutoCast(parseScript(sampleText('story'), { narrators: [tr('stories.speakerNone')] }));
  const book = sampleText('book');
  const voices = parseCastNames(book).map((name) => `[voice:${name}]`);
  return {
    narrators: [cast[0]!.id, cast[0]!.name === tr('stories.speakerNone'), voices.indexOf(`[voice:${cast[0]!.name}]`)],
    story: tracks.map(({ character, text }) => [cast.findIndex(({ id }) => id === character), ...marksOf(text)]),
    book: book
      .split('\n')
      .map((line) => marksOf(line).map((mark) => (voices.includes(mark) ? voices.indexOf(mark) : mark))),
  };
}

test('the samples are told in every language, with the same speakers and marks', async () => {
  const english = formOfSamples();
  expect(english.narrators).toEqual(['narrator', true, 0]);
  // The digits are places in the cast: 0 is the narrator, and a speaker missing from the cast
  // would show up as -1.
  expect(english.story.map(([speaker]) => speaker).join('')).toBe('00120012120');
  const titles = new Set([sampleText('story_title')]);
  for (const language of SUPPORTED_LOCALES.filter((code) => code !== 'en')) {
    await setAppLanguage(language);
    expect(formOfSamples(), language).toEqual(english);
    titles.add(sampleText('story_title'));
  }
  // A language whose title fell back to the English one would make the set smaller.
  expect(titles.size).toBe(SUPPORTED_LOCALES.length);
});

test('a language that the engine does not speak has the English samples', async () => {
  await setAppLanguage('gl');
  const engine = { id: 'choir', supported_language_names: ['English', 'Spanish'] };
  queryClient.setQueryData(queryKeys.engines, { tts: { active: 'choir', backends: [engine] } });
  expect(sampleText('story_title')).toBe('The last ferry');
  await setAppLanguage('es');
  expect(sampleText('story_title')).toBe('El último ferry');
});
