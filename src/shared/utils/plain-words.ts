import { phrase } from './phrase.ts';

/** What has happened, and the same of a file or program whose name is known. */
type Words = readonly [text: string, named?: string];

const NO_ACCESS: Words = [
  phrase('A file that is needed can’t be opened or changed: Ondrelle has no right to it.'),
  phrase('{{path}} can’t be opened or changed: Ondrelle has no right to it.'),
];
const MISSING: Words = [phrase('A file that is needed is not there.'), phrase('{{path}} is not there.')];
const DEAD_DISK: Words = [
  phrase('A file that is needed can’t be reached: its disk doesn’t answer.'),
  phrase('{{path}} can’t be reached: its disk doesn’t answer.'),
];
const FULL_DISK: Words = [phrase('The disk is full')];
const NO_WAY: Words = [phrase('There is no connection to that computer.')];
const CUT_OFF: Words = [phrase('The connection broke off.')];
const TOO_MANY: Words = [phrase('Too many files are open. Close other programs, then try again.')];

/** By the system's codes. */
const TEXTS: Readonly<Record<string, Words>> = {
  ENOSPC: FULL_DISK,
  EDQUOT: FULL_DISK,
  EROFS: [
    phrase('A file that is needed can’t be changed: its disk is write-protected.'),
    phrase('{{path}} can’t be changed: its disk is write-protected.'),
  ],
  EACCES: NO_ACCESS,
  EPERM: NO_ACCESS,
  ENOENT: MISSING,
  ENOTDIR: MISSING,
  EIO: DEAD_DISK,
  ENODEV: DEAD_DISK,
  ENXIO: DEAD_DISK,
  ESTALE: DEAD_DISK,
  EBUSY: [
    phrase('A file that is needed is in use by another program.'),
    phrase('{{path}} is in use by another program.'),
  ],
  EMFILE: TOO_MANY,
  ENFILE: TOO_MANY,
  ECONNREFUSED: [phrase('Nothing answers at that address.')],
  ENOTFOUND: [phrase('No computer of that name can be found.')],
  EAI_AGAIN: [phrase('No computer of that name can be found. Check the connection to the internet.')],
  EHOSTUNREACH: NO_WAY,
  ENETUNREACH: NO_WAY,
  ETIMEDOUT: [phrase('There was no answer in time.')],
  ECONNRESET: CUT_OFF,
  EPIPE: CUT_OFF,
};

const DAMAGED_JSON = /\bJSON\b.*\bposition\b|end of JSON input|not valid JSON/;
const OWN_FAULTS = new Set(['TypeError', 'ReferenceError', 'RangeError']);

type Say = (english: string, values?: { path: string }) => string;
const inEnglish: Say = (english, { path } = { path: '' }) => english.replace('{{path}}', () => path);

/**
 * What a person is told of an error: messages that were written for people as they are, and those of the system by what they
 * mean. The log needs the error itself. `say` puts them into the language of whoever reads them.
 */
export function plainWords(error: unknown, say: Say = inEnglish): string {
  if (!(error instanceof Error)) return String(error);
  const { message, name } = error;
  // An error that comes from another thread has only its message.
  const [, program, code = ''] = /^(?:spawn (.+) |\w+ )?(E[A-Z_]{3,})\b/.exec(message) ?? [];
  if (Object.hasOwn(TEXTS, code)) {
    const [text, named] = TEXTS[code]!;
    const path = program ?? / '([^']+)'/.exec(message)?.[1];
    return named && path ? say(named, { path }) : say(text);
  }
  if (DAMAGED_JSON.test(message)) return say(phrase('What was to be read is damaged or incomplete.'));
  return OWN_FAULTS.has(name) ? say(phrase('Something went wrong in Ondrelle. Settings → Logs tells more.')) : message;
}
