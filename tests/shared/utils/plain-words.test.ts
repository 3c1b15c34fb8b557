/*
 * Feeds errors as Node and JavaScript word them to the translator and compares the sentence a user
 * gets to read. Known system errors get a plain explanation, and messages already meant for people
 * pass unchanged.
 */
import { expect, test } from 'vitest';
import { plainWords } from '#shared/utils/plain-words.ts';

// Paths are taken out of the message, even with a space in them as in the spawn case. A capital E
// at the start doesn't make a system error: "EARLY lines" stays as it is. A programming error or a
// missing package gives the general sentence, so its inner details stay out of sight, and a plain
// string is handed through.
test.each([
  [
    new Error("EROFS: read-only file system, open '/media/disk/voices/a.wav'"),
    '/media/disk/voices/a.wav can’t be changed: its disk is write-protected.',
  ],
  [new Error('ENOSPC: no space left on device, write'), 'The disk is full'],
  [new Error("EIO: i/o error, open '/media/a.wav'"), '/media/a.wav can’t be reached: its disk doesn’t answer.'],
  [new Error('spawn /opt/my tools/ffmpeg ENOENT'), '/opt/my tools/ffmpeg is not there.'],
  [new Error('connect ECONNREFUSED 127.0.0.1:9'), 'Nothing answers at that address.'],
  [new Error('getaddrinfo ENOTFOUND hub.test'), 'No computer of that name can be found.'],
  [new SyntaxError('Unexpected end of JSON input'), 'What was to be read is damaged or incomplete.'],
  [new TypeError('x is not a function'), 'Something went wrong in Ondrelle. Settings → Logs tells more.'],
  [
    Object.assign(new Error("Cannot find package 'x' imported from /opt/y.js"), { code: 'ERR_MODULE_NOT_FOUND' }),
    'Something went wrong in Ondrelle. Settings → Logs tells more.',
  ],
  [new Error('EARLY lines have no voice'), 'EARLY lines have no voice'],
  ['target_away', 'target_away'],
])('%s', (error, words) => expect(plainWords(error)).toBe(words));
