/*
 * Checks that the text of a Word document is read by a separately built worker script, and that
 * bad input or a misbehaving parser ends in an error for the caller. The worker is built once into
 * a temporary folder, which also receives the small scripts that play a broken parser.
 */
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { build } from 'vite';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { extractWordScript } from '#main/user-files/word-script.ts';

let folder: string;
let worker: string;
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'ondrelle-word-'));
  await build({ configFile: 'vite.host.config.ts', logLevel: 'error', build: { outDir: folder } });
  worker = join(folder, 'workers/word.js');
});
afterAll(() => rm(folder, { recursive: true }));

const data = (name: string) => readFile(`tests/media/${name}`);

test.each(['script.doc', 'script.docx'])('the text of %s, with its own quotes and dashes', async (name) => {
  // The upper-case name shows that the ending is matched without regard to case.
  const text = await extractWordScript({ name: name.toUpperCase(), data: await data(name) }, worker);
  expect(text).toBe('“Tide” — one café.\nLine two\n');
});

test('a damaged document is an error, not the end of the host', async () => {
  const cut = (await data('script.docx')).subarray(0, 300);
  await expect(extractWordScript({ name: 'a.docx', data: cut }, worker)).rejects.toThrow('Could not read document');
});

test('a parser that hangs or ends is given up', async () => {
  const input = { name: 'a.doc', data: new Uint8Array(1) };
  const script = async (name: string, text: string) => {
    await writeFile(join(folder, name), text);
    return join(folder, name);
  };
  // An endless loop never yields, so the parser cannot end itself; the limit of 200 milliseconds
  // has to stop it from outside.
  const hanging = await script('hang.mjs', 'for (;;);');
  await expect(extractWordScript(input, hanging, 200)).rejects.toThrow('Document parsing timed out');
  const ending = await script('end.mjs', 'process.exit(3);');
  await expect(extractWordScript(input, ending)).rejects.toThrow('Document parser stopped');
});

// In turn: an ending that is not accepted, no bytes at all, and one byte more than 16 MiB (16 ×
// 1,048,576 = 16,777,216).
test.each([
  { name: 'a.pdf', data: new Uint8Array(1) },
  { name: 'a.docx', data: new Uint8Array(0) },
  { name: 'a.docx', data: new Uint8Array(16_777_217) },
])('not a document: %#', async (input) => {
  // There is no worker at this path, so getting the input error shows that the check comes before
  // any start.
  await expect(extractWordScript(input, 'never started')).rejects.toThrow('Invalid document input');
});
