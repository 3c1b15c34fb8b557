/*
 * Plays speech into the application's microphone while the dictation keys are held in another
 * program, and follows the words to that program and to the history in the page's storage. The
 * sound is started first, then the keys go down, and a test waits until the recorder listens
 * before it counts time or closes anything. The tests that close the application start it again on
 * the same folders, because only the next start shows what was really kept.
 */
import { readFile } from 'node:fs/promises';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { formatOf, wavFrame } from '#speech/sound/wav.ts';
import { startApp, until } from '#tests/support/app.ts';
import { hasWritten, KEYS, listens, speak, startDictation } from '#tests/support/dictation.ts';
import { openOtherProgram } from '#tests/support/other-program.ts';
import { processesWith } from '#tests/support/processes.ts';

/**
 * The second one begins with "Could we", the words that the closing tests wait for before they
 * act.
 */
const SENTENCES = ['The proofs arrived this morning.', 'Could we move the launch to the second week of March?'];

/**
 * A history that was never written counts as empty, so a comparison fails with a readable
 * difference and not with a parsing error.
 */
const history = (page: Page) =>
  page.evaluate(() =>
    (JSON.parse(localStorage.getItem('kstr_transcriptions') ?? '[]') as { text: string }[]).map(({ text }) => text),
  );

test('two sentences said with the key held stand in the other program, with focus and clipboard as they were', async () => {
  const { page, microphone, display } = await startDictation();
  const other = await openOtherProgram(display);
  const takes = [];
  for (const sentence of SENTENCES) takes.push(await speak(page, sentence));
  const seconds = await microphone.play(takes, 2);
  await other.copy('copied before');
  await other.press(...KEYS);
  const recorder = await listens(page);
  // The keys stay down for the whole length of the sound; letting go sooner could cut off the
  // second sentence.
  await sleep(seconds * 1000);
  await other.letGo(...KEYS);
  await hasWritten(recorder);
  expect(await history(page)).toEqual([SENTENCES.join(' ')]);
  expect(await other.focused()).toBe('Letter');
  expect(await other.clipboard()).toBe('copied before');
  expect(await other.written()).toBe(SENTENCES.join(' '));
});

test('an application that is closed in the middle of a sentence first types and keeps what was said', async () => {
  const { app, page, microphone, display } = await startDictation();
  const other = await openOtherProgram(display);
  await microphone.play([await speak(page, SENTENCES[1]!)], 1);
  await other.press(...KEYS);
  const recorder = await listens(page);
  await until('the first words', () => recorder.getByText('Could we').isVisible());
  await page.evaluate(() => window.ondrelle.window.close());
  await recorder.getByText('Dictation').waitFor();
  // The close was asked for with the keys still down, so this release falls into the shutdown.
  await other.letGo(...KEYS);
  await app.ended;
  // How much was heard by then differs from run to run. Only the beginning is fixed, but the
  // history must hold exactly what was typed.
  const written = await other.written();
  expect(written).toMatch(/^Could we/);
  const next = await startApp({ after: app });
  expect(await history(await next.page())).toEqual([written]);
});

test('closed while the backend is gone, the application keeps what was said', async () => {
  const { app, page, microphone, display } = await startDictation();
  const other = await openOtherProgram(display);
  await microphone.play([await speak(page, SENTENCES[1]!)], 1);
  await other.press(...KEYS);
  const recorder = await listens(page);
  await until('the first words', () => recorder.getByText('Could we').isVisible());
  const backends = processesWith(app.folders.root).filter(({ command }) => command.includes('dist/speech/index.js'));
  // Without this check an empty list would let the test pass with no backend killed.
  expect(backends).not.toEqual([]);
  // SIGKILL cannot be caught, so the backend has no chance to hand over a last result.
  for (const { pid } of backends) process.kill(pid, 'SIGKILL');
  await page.evaluate(() => window.ondrelle.window.close());
  await app.ended;
  const next = await startApp({ after: app });
  expect(await history(await next.page())).toEqual([expect.stringMatching(/^Could we/)]);
});

test('a person is understood in English without any model', async () => {
  const { page, microphone, display } = await startDictation({ listener: undefined });
  const other = await openOtherProgram(display);
  const voice = await readFile('/usr/share/pocketsphinx/test/data/something.raw');
  // The recording is bare samples without a header. One for 16 bits and 16,000 samples a second,
  // made for its length in bytes, turns it into a WAV file that the microphone can play.
  const { header } = wavFrame(formatOf(16, 16_000), voice.length);
  const seconds = await microphone.play([Buffer.concat([header, voice])], 1);
  await other.press(...KEYS);
  const recorder = await listens(page);
  await sleep(seconds * 1000);
  await other.letGo(...KEYS);
  await hasWritten(recorder);
  expect(await history(page)).toEqual(['go somewhere and do something']);
  expect(await other.written()).toBe('go somewhere and do something');
});
