import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { deflateRawSync } from 'node:zlib';
import { readEpub } from '#speech/documents/epub.ts';
import { Workshop } from '#speech/speech/workshop.ts';
import { expect, onTestFinished, test } from 'vitest';

/** An archive with just the fields that a reader needs. */
function zipOf(files: Record<string, string>) {
  const [parts, directory]: [Buffer[], Buffer[]] = [[], []];
  let at = 0;
  for (const [name, text] of Object.entries(files)) {
    const content = deflateRawSync(text);
    const head = Buffer.alloc(30);
    head.writeUInt16LE(name.length, 26);
    const entry = Buffer.alloc(46);
    entry.writeUInt32LE(0x02014b50, 0);
    entry.writeUInt16LE(8, 10);
    entry.writeUInt32LE(content.length, 20);
    entry.writeUInt16LE(name.length, 28);
    entry.writeUInt32LE(at, 42);
    parts.push(head, Buffer.from(name), content);
    directory.push(entry, Buffer.from(name));
    at += 30 + name.length + content.length;
  }
  const end = Buffer.alloc(22);
  end.writeUInt32LE(0x06054b50, 0);
  end.writeUInt16LE(Object.keys(files).length, 10);
  end.writeUInt32LE(at, 16);
  return Buffer.concat([...parts, ...directory, end]);
}

const bookOf = (chapters: string[], order = chapters.map((_, i) => i)) =>
  zipOf({
    'META-INF/container.xml': '<rootfile full-path="book.opf"/>',
    'book.opf': [
      ...chapters.map((_, i) => `<item id="c${i}" href="${i}.html"/>`),
      ...order.map((i) => `<itemref idref="c${i}"/>`),
    ].join(''),
    ...Object.fromEntries(chapters.map((chapter, i) => [`${i}.html`, chapter])),
  });

test('a book made to hang or to fill the memory does neither', () => {
  const text = '<p>It was late &#x41; &#99999999;</p>';
  expect(readEpub(bookOf([`<p>Before</p>${'<script '.repeat(300_000)}`]))).toBe('Before');
  expect(readEpub(bookOf([text + '<style>'.repeat(300_000)]))).toBe('It was late A &#99999999;');
  expect(
    readEpub(
      bookOf(
        [text],
        Array.from({ length: 200_000 }, () => 0),
      ),
    ),
  ).toBe('It was late A &#99999999;');
  const huge = `<p>${'a'.repeat(40 * 2 ** 20)}</p>`;
  expect(readEpub(bookOf([huge, huge]))).toBeUndefined();
});

test('work that hangs or breaks fails alone', async () => {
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
});
