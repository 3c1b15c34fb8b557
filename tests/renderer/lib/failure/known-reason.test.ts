/*
 * Checks that failures reported by the host are described in the page's language, whether they
 * carry a known kind or only a raw system text.
 */
import { afterEach, expect, test } from 'vitest';
import { KnownFailure } from '#shared/utils/known-failure.ts';
import { setAppLanguage, tr } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';

afterEach(() => setAppLanguage('en'));

test('what the host says of a failure shows in the language of the page', async () => {
  await setAppLanguage('de');
  const taken = new KnownFailure('Another program uses it', {
    kind: 'shortcut_taken',
    shortcut: 'CmdOrCtrl+Shift+Space',
  });
  // The shortcut's key names are translated along with the sentence.
  expect(describeError(taken)).toBe('Ein anderes Programm verwendet Strg+Umschalt+Leertaste');
  const closed = new KnownFailure('Directory is not writable', { kind: 'folder_closed' });
  expect(describeError(closed)).toBe(tr('backend.setup_access'));
  // The path is lifted out of the system's message into the German sentence.
  expect(describeError(new Error("EACCES: permission denied, open '/music/a.wav'"))).toBe(
    '/music/a.wav lässt sich nicht öffnen oder ändern: Ondrelle hat kein Recht dazu.',
  );
  // Unrecognised texts pass through unchanged.
  expect(describeError(new Error('Something that nobody knows'))).toBe('Something that nobody knows');
});
