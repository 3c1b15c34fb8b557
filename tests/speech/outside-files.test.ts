import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { readEpub } from '#speech/documents/epub.ts';
import { inRank } from '#speech/state/waiting-line.ts';
import { Workshop } from '#speech/workshop.ts';
import { bookOf } from '#tests/support/books.ts';
import { expect, onTestFinished, test } from 'vitest';

const textOf = (book: Buffer) => readEpub(book).text;

test('a book made to hang or to fill the memory does neither', () => {
  const text = '<p>It was late &#x41; &#99999999;</p>';
  expect(textOf(bookOf([`<p>Before</p>${'<script '.repeat(300_000)}`]))).toBe('Before');
  expect(textOf(bookOf([text + '<style>'.repeat(300_000)]))).toBe('It was late A \ufffd');
  expect(
    textOf(
      bookOf(
        [text],
        Array.from({ length: 200_000 }, () => 0),
      ),
    ),
  ).toBe('It was late A \ufffd');
  const huge = `<p>${'a'.repeat(40 * 2 ** 20)}</p>`;
  expect(textOf(bookOf([huge, huge]))).toBeUndefined();
});

test('work that hangs or breaks fails alone, and neither dictation nor a phone call waits for others', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-workshop-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const worker = join(folder, 'worker.mjs');
  await writeFile(
    worker,
    `import { parentPort } from 'node:worker_threads';
    parentPort.on('message', ({ input }) => {
      if (input === 'hang') for (;;);
      if (input === 'fill') for (const all = []; ; ) all.push(new Array(1e6).fill(all.length));
      parentPort.postMessage({ result: input });
    });`,
  );
  const workshop = new Workshop(worker);
  const hangUp = new AbortController();
  const hanging = workshop.run('readBook', 'hang', hangUp.signal);
  const waiting = [
    workshop.run('readBook', 'fill').catch((error: Error) => error.message),
    workshop.run('readBook', 'fine'),
  ];
  expect(await waiting[0]).toMatch(/more memory/);
  expect(await waiting[1]).toBe('fine');
  hangUp.abort(new Error('No longer wanted'));
  await expect(hanging).rejects.toThrow('No longer wanted');
  expect(await Promise.all(['a', 'b', 'c'].map((input) => workshop.run('readBook', input)))).toEqual(['a', 'b', 'c']);

  const [busy, wanted] = [new AbortController(), new AbortController()];
  const long = Promise.allSettled([1, 2].map(() => workshop.run('readBook', 'hang', busy.signal)));
  const next = workshop.run('readBook', 'next', wanted.signal);
  expect(await workshop.run('listen', worker)).toBe(worker);
  wanted.abort(new Error('Changed my mind'));
  await expect(next).rejects.toThrow('Changed my mind');
  busy.abort();
  await long;

  const spoken: string[] = [];
  const speak = (text: string) => workshop.run('speak', text as never).then(() => spoken.push(text));
  // A program has all threads.
  const taken = Array.from({ length: workshop.speakers }, () => workshop.run('speak', 'long' as never));
  await Promise.all([
    inRank('program', () => speak('for a program')),
    speak('by hand'),
    inRank('phone', () => speak('on the phone')),
    ...taken,
  ]);
  expect(spoken).toEqual(['on the phone', 'by hand', 'for a program']);
});
