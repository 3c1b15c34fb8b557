import { afterEach, expect, test } from 'vitest';
import { setAppLanguage, tr } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';

afterEach(() => setAppLanguage('en'));

test('what the host says of a failure shows in the language of the page', async () => {
  await setAppLanguage('de');
  const told = (message: string) => describeError(new Error(message));
  expect(told('This desktop has no X server')).toBe('Dieser Desktop hat keinen X-Server');
  expect(told('Another program uses Ctrl+F9')).toBe('Ein anderes Programm verwendet Ctrl+F9');
  expect(told("EACCES: permission denied, open '/music/a.wav'")).toBe(
    '/music/a.wav lässt sich nicht öffnen oder ändern: Ondrelle hat kein Recht dazu.',
  );
  expect(told('Directory is not writable')).toBe(tr('backend.setup_access'));
  expect(told('Something that nobody knows')).toBe('Something that nobody knows');
});
