import { afterEach, expect, test, vi } from 'vitest';
import { importScript } from '#page/lib/files/import-script.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { answerRequests } from '#tests/support/page/requests.ts';

afterEach(() => vi.unstubAllGlobals());

test('a script comes from each kind of document by its own way', async () => {
  const file = (name: string, text = 'One\r\nTwo\rThree') => new File([text], name);
  expect(await importScript(file('a.TXT'))).toBe('One\nTwo\nThree');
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
      return { body: { text: 'A book' } };
    },
  });
  expect(await importScript(file('a.epub'))).toBe('A book');
  expect(sent).toMatchObject([{ name: 'a.epub' }]);
});

test('what cannot be a script is refused, a huge file unread', async () => {
  const huge = new File([new Uint8Array(17 * 1024 * 1024)], 'a.txt');
  const read = vi.spyOn(huge, 'arrayBuffer');
  await expect(importScript(huge)).rejects.toThrow('invalid_size');
  expect(read).not.toHaveBeenCalled();
  await expect(importScript(new File([], 'a.txt'))).rejects.toThrow('invalid_size');
  await expect(importScript(new File([' \n'], 'a.txt'))).rejects.toThrow('invalid_text');
  await expect(importScript(new File(['a'.repeat(1_000_001)], 'a.md'))).rejects.toThrow('invalid_text');
  await expect(importScript(new File(['x'], 'a.exe'))).rejects.toThrow('unsupported_file');
});
