/*
 * Follows a script file into the page as plain text. Text files are decoded in the page, Word
 * documents need the desktop bridge, and e-books are sent to the backend. Limits on size, content
 * and file type reject with short codes, which `importFailure` turns into sentences.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { tr } from '#page/i18n/index.ts';
import { importFailure, importScript } from '#page/lib/files/import-script.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { answerRequests } from '#tests/support/page/requests.ts';

afterEach(() => vi.unstubAllGlobals());

test('a script comes from each kind of document by its own way', async () => {
  const file = (name: string, text = 'One\r\nTwo\rThree') => new File([text], name);
  // The ending counts regardless of case, and both CRLF and a lone CR become LF.
  expect(await importScript(file('a.TXT'))).toBe('One\nTwo\nThree');
  // No bridge is stubbed yet, so a Word document cannot be read.
  await expect(importScript(file('a.docx'))).rejects.toThrow('desktop_required');

  bridgeDouble({
    backend: { getStatus: () => new Promise(() => {}) },
    files: { extractScript: ({ name }) => Promise.resolve(`Word of ${name}`) },
  });
  expect(await importScript(file('a.docx'))).toBe('Word of a.docx');
  vi.unstubAllGlobals();

  const sent: unknown[] = [];
  answerRequests({
    'POST /audiobook/import': async (request) => {
      sent.push((await request.formData()).get('file'));
      return { body: { text: '# A book\n\nNo. #1' } };
    },
  });
  // The heading mark at the start of a line goes, but the # within "No. #1" stays.
  expect(await importScript(file('a.epub'))).toBe('A book\n\nNo. #1');
  expect(sent).toMatchObject([{ name: 'a.epub' }]);
});

test('what cannot be a script is refused, a huge file unread', async () => {
  // 17 MiB is over the limit, and the spy proves that the size alone decides, before the content
  // is loaded into memory.
  const huge = new File([new Uint8Array(17 * 1024 * 1024)], 'a.txt');
  const read = vi.spyOn(huge, 'arrayBuffer');
  await expect(importScript(huge)).rejects.toThrow('invalid_size');
  expect(read).not.toHaveBeenCalled();
  await expect(importScript(new File([], 'a.txt'))).rejects.toThrow('invalid_size');
  // Not empty by size, but nothing is left once blanks are disregarded.
  await expect(importScript(new File([' \n'], 'a.txt'))).rejects.toThrow('invalid_text');
  // One character over a million: small enough as a file, too long as a text.
  await expect(importScript(new File(['a'.repeat(1_000_001)], 'a.md'))).rejects.toThrow('invalid_text');
  await expect(importScript(new File(['x'], 'a.exe'))).rejects.toThrow('unsupported_file');
});

test('text in an older encoding arrives in its own letters, or is refused with the reason', async () => {
  // Each pair of hex digits becomes one byte.
  const fileOf = (hex: string) =>
    new File([Uint8Array.from(hex.match(/../g)!, (byte) => Number.parseInt(byte, 16))], 'a.txt');
  // Every file has the same name, so the encoding must be recognised from the bytes. The first two
  // rows spell the same sentence in different bytes.
  for (const [bytes, text] of [
    ['8ce1947982cd944c82c582a082e9814296bc914f82cd82dc82be96b382a28142', '吾輩は猫である。名前はまだ無い。'],
    ['b8e3c7daa4cfc7ada4c7a4a2a4eba1a3ccbec1b0a4cfa4dea4c0ccb5a4a4a1a3', '吾輩は猫である。名前はまだ無い。'],
    ['d1e5e3eee4edff20f5eef0eef8e0ff20efeee3eee4e02e', 'Сегодня хорошая погода.'],
    ['bfc0b4c3c0ba20b3afbebeb0a120c1c1bdc0b4cfb4d92e', '오늘은 날씨가 좋습니다.'],
    ['bdf1ccecccecc6f8badcbac3a3acced2c3c7c8a5b9abd4b0c9a2b2bda1a3', '今天天气很好，我们去公园散步。'],
    ['a4b5a4d1a4d1aef0abdca66ea141a7daadcca568a4bdb6e9b4b2a842a143', '今天天氣很好，我們去公園散步。'],
    ['50f8ed6c699a209e6c759d6f75e86bfd206bf9f2', 'Příliš žluťoučký kůň'],
    ['4ff920657374206c92e974e93f204ce02d62617321', 'Où est l’été? Là-bas!'],
  ] as const)
    expect(await importScript(fileOf(bytes))).toBe(text);
  // The rejection is caught as a value to be described; had the import succeeded, the text itself
  // would land here and the comparison would fail.
  const fault = await importScript(fileOf('000102ff81fe1c')).catch((error: unknown) => error);
  expect(importFailure(fault)).toBe(tr('scriptEdit.unknown_encoding'));
});
