import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { knownWays, translateLines } from '#speech/translation/translate-lines.ts';
import { expect, onTestFinished, test, vi } from 'vitest';

test('lines are translated also where the language of the system is not installed', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-translator-'));
  vi.stubEnv('LC_ALL', 'xx_XX.UTF-8');
  onTestFinished(async () => {
    vi.unstubAllEnvs();
    await rm(folder, { recursive: true });
  });
  const desk = { signal: new AbortController().signal, folder: () => Promise.resolve(folder) };
  const { texts } = await translateLines(desk, ['¿Qué día es?', 'El niño está aquí.'], 'es', 'en');
  expect(texts).toEqual([expect.stringContaining('day'), expect.stringContaining('here')]);
});

test('whoever asks again and again what can be translated does not start the translator each time', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-translator-'));
  vi.stubEnv('PATH', `${folder}${delimiter}${process.env['PATH']}`);
  onTestFinished(async () => {
    vi.unstubAllEnvs();
    await rm(folder, { recursive: true });
  });
  const program = '#!/bin/sh\ncd "$(dirname "$0")"\necho run >> runs\necho en-es\n';
  await writeFile(join(folder, 'apertium'), program, { mode: 0o755 });
  const { signal } = new AbortController();
  const runs = async () => (await readFile(join(folder, 'runs'), 'utf8')).split('run').length - 1;
  for (let times = 0; times < 3; times++) expect((await knownWays(signal, 60_000))('en', 'es')).toBe(true);
  expect(await runs()).toBe(1);
  // Before work begins it is asked anew: languages may have been installed.
  await knownWays(signal);
  expect(await runs()).toBe(2);
});
