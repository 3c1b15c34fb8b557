import { setTimeout as sleep } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { KEYS, listens, speak, startDictation } from '#tests/support/dictation.ts';
import { openOtherProgram } from '#tests/support/other-program.ts';

test('two sentences said with the key held stand in the other program, with focus and clipboard as they were', async () => {
  const { page, microphone, display } = await startDictation();
  const other = await openOtherProgram(display);
  const sentences = ['The proofs arrived this morning.', 'Could we move the launch to the second week of March?'];
  const takes = [];
  for (const sentence of sentences) takes.push(await speak(page, sentence));
  const seconds = await microphone.play(takes, 2);
  await other.copy('copied before');
  await other.press(...KEYS);
  await listens(page);
  await sleep(seconds * 1000);
  await other.letGo(...KEYS);
  const history = () =>
    page.evaluate(() =>
      (JSON.parse(localStorage.getItem('kstr_transcriptions') ?? '[]') as { text: string }[]).map(({ text }) => text),
    );
  await expect.poll(history).toEqual([sentences.join(' ')]);
  expect(await other.focused()).toBe('Letter');
  expect(await other.clipboard()).toBe('copied before');
  expect(await other.written()).toBe(sentences.join(' '));
});
