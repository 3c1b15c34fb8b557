/*
 * Checks how lines are handed to the translator program and how its answers are judged. The first
 * two tests change the environment, one to a locale that does not exist, the other to a program of
 * its own at the front of the search path, and restore it afterwards. The last test starts no
 * program: it compares lines with their supposed translations and expects the indexes of those
 * that were left as they were.
 */
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { knownWays, translateLines } from '#speech/translation/translate-lines.ts';
import { findUntouched } from '#speech/translation/untouched.ts';
import { expect, onTestFinished, test, vi } from 'vitest';

test('lines are translated also where the language of the system is not installed', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-translator-'));
  vi.stubEnv('LC_ALL', 'xx_XX.UTF-8');
  // Registered before the work begins, so the environment is restored and the folder removed even
  // if the test fails.
  onTestFinished(async () => {
    vi.unstubAllEnvs();
    await rm(folder, { recursive: true });
  });
  const desk = { signal: new AbortController().signal, folder: () => Promise.resolve(folder) };
  const { texts } = await translateLines(desk, ['¿Qué día es?', 'El niño está aquí.'], 'es', 'en');
  // Only one word is expected in each line, as the exact wording is up to the translator. Number
  // and order of the lines must be kept.
  expect(texts).toEqual([expect.stringContaining('day'), expect.stringContaining('here')]);
});

test('whoever asks again and again what can be translated does not start the translator each time', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-translator-'));
  // The folder goes first in the path, so its `apertium` is found before an installed one.
  vi.stubEnv('PATH', `${folder}${delimiter}${process.env['PATH']}`);
  onTestFinished(async () => {
    vi.unstubAllEnvs();
    await rm(folder, { recursive: true });
  });
  // Each start adds a line to `runs` beside the script, and `en-es` is the only pair it offers.
  const program = '#!/bin/sh\ncd "$(dirname "$0")"\necho run >> runs\necho en-es\n';
  await writeFile(join(folder, 'apertium'), program, { mode: 0o755 });
  const { signal } = new AbortController();
  // Two starts leave `run` twice, which splits the text into three pieces, so one is taken off.
  // The file exists only after the first start.
  const runs = async () => (await readFile(join(folder, 'runs'), 'utf8')).split('run').length - 1;
  // With the second argument an earlier answer may be used again, so three questions cost one
  // start. The call further down leaves it out and makes the program start once more.
  for (let times = 0; times < 3; times++) expect((await knownWays(signal, 60_000))('en', 'es')).toBe(true);
  expect(await runs()).toBe(1);
  // Before work begins it is asked anew: languages may have been installed.
  await knownWays(signal);
  expect(await runs()).toBe(2);
});

test('lines that come back as they were are not translated, unless they may be the same in both languages', () => {
  const cases: [string, string, string, string[], (string | undefined)[], number[]][] = [
    [
      'sentences',
      'en',
      'es',
      ['He is never here.', 'Leonardo da Vinci!', 'Good night.'],
      ['He is never here', 'Leonardo da Vinci.', 'Buenas.'],
      [0],
    ],
    [
      'the whole film',
      'en',
      'es',
      ['HE IS NEVER HERE.', 'Good night.', '42'],
      ['He is never here.', 'Good night.', '42'],
      [0, 1],
    ],
    ['without blanks', 'ja', 'en', ['病院に行きました。', '田中'], ['病院に行きました。', 'Tanaka'], [0]],
    ['words with marks', 'hi', 'en', ['मैं घर जा रहा हूँ।', 'हाँ'], ['मैं घर जा रहा हूँ।', 'Yes'], [0]],
    [
      'in that language already',
      'en',
      'es',
      ['¿Dónde está la llave, señor?', 'Here.'],
      ['¿Dónde está la llave, señor?', 'Aquí.'],
      [],
    ],
    ['neighbours', 'nb', 'da', ['Det er ikke meget.', 'Jeg vet det.'], ['Det er ikke meget.', 'Jeg ved det.'], []],
    [
      'a language that nobody tells by its words',
      'gl',
      'en',
      ['Ninguén o viu.', 'Si.'],
      ['Ninguén o viu.', 'Yes.'],
      [0],
    ],
    ['other code', 'nb', 'en', ['Ingen har sett ham.', 'Ja.'], ['Ingen har sett ham.', 'Yes.'], [0]],
    ['other spelling', 'en-GB', 'en-US', ['He is never here.'], ['He is never here.'], []],
  ];
  // The name of the case is shown when it fails. The indexes are compared in order.
  for (const [name, source, target, lines, translated, untouched] of cases)
    expect([...findUntouched(lines, translated, { source, target })], name).toEqual(untouched);
});
