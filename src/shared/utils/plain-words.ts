import { phrase } from './phrase.ts';

/** By the names that the page has for them. */
const TEXTS = {
  connection_lost: phrase('The connection broke off.'),
  damaged: phrase('What was to be read is damaged or incomplete.'),
  disk_dead: phrase('{{path}} can’t be reached: its disk doesn’t answer.'),
  disk_full: phrase('The disk is full'),
  disk_protected: phrase('{{path}} can’t be changed: its disk is write-protected.'),
  file_busy: phrase('{{path}} is in use by another program.'),
  file_forbidden: phrase('{{path}} can’t be opened or changed: Ondrelle has no right to it.'),
  file_missing: phrase('{{path}} is not there.'),
  folder_replaced: phrase('Your Ondrelle folder holds other data now'),
  needed_busy: phrase('A file that is needed is in use by another program.'),
  needed_disk_dead: phrase('A file that is needed can’t be reached: its disk doesn’t answer.'),
  needed_disk_protected: phrase('A file that is needed can’t be changed: its disk is write-protected.'),
  needed_forbidden: phrase('A file that is needed can’t be opened or changed: Ondrelle has no right to it.'),
  needed_missing: phrase('A file that is needed is not there.'),
  no_answer: phrase('There was no answer in time.'),
  no_computer: phrase('No computer of that name can be found.'),
  no_connection: phrase('There is no connection to that computer.'),
  no_internet: phrase('No computer of that name can be found. Check the connection to the internet.'),
  nothing_answers: phrase('Nothing answers at that address.'),
  own_fault: phrase('Something went wrong in Ondrelle. Settings → Logs tells more.'),
  too_many_files: phrase('Too many files are open. Close other programs, then try again.'),
};
type Name = keyof typeof TEXTS;

/** What has happened, and the same of a file or program whose name is known. */
type Event = readonly [name: Name, named?: Name];
const NO_ACCESS: Event = ['needed_forbidden', 'file_forbidden'];
const MISSING: Event = ['needed_missing', 'file_missing'];
const DEAD_DISK: Event = ['needed_disk_dead', 'disk_dead'];

/** By the system's codes, and one of Ondrelle's own. */
const EVENTS: Readonly<Record<string, Event>> = {
  EREPLACED: ['folder_replaced'],
  ENOSPC: ['disk_full'],
  EDQUOT: ['disk_full'],
  EROFS: ['needed_disk_protected', 'disk_protected'],
  EACCES: NO_ACCESS,
  EPERM: NO_ACCESS,
  ENOENT: MISSING,
  ENOTDIR: MISSING,
  EIO: DEAD_DISK,
  ENODEV: DEAD_DISK,
  ENXIO: DEAD_DISK,
  ENOTCONN: DEAD_DISK,
  ESTALE: DEAD_DISK,
  EBUSY: ['needed_busy', 'file_busy'],
  EMFILE: ['too_many_files'],
  ENFILE: ['too_many_files'],
  ECONNREFUSED: ['nothing_answers'],
  ENOTFOUND: ['no_computer'],
  EAI_AGAIN: ['no_internet'],
  EHOSTUNREACH: ['no_connection'],
  ENETUNREACH: ['no_connection'],
  ETIMEDOUT: ['no_answer'],
  ECONNRESET: ['connection_lost'],
  EPIPE: ['connection_lost'],
};

const DAMAGED_JSON = /\bJSON\b.*\bposition\b|end of JSON input|not valid JSON/;
/** By the names of errors, and the codes of those that have no other name. */
const OWN_FAULTS = new Set(['TypeError', 'ReferenceError', 'RangeError', 'CompileError', 'ERR_MODULE_NOT_FOUND']);

type Say = (english: string, values: { path: string }, name: Name) => string;
const inEnglish: Say = (english, { path }) => english.replace('{{path}}', () => path);

/**
 * What a person is told of an error: messages that were written for people as they are, and those of the system by what they
 * mean. The log needs the error itself. `say` puts them into the language of whoever reads them.
 */
export function plainWords(error: unknown, say: Say = inEnglish): string {
  if (!(error instanceof Error)) return String(error);
  const { message, name, code: kind = '' } = error as Error & { code?: string };
  const tell = (text: Name, path = '') => say(TEXTS[text], { path }, text);
  // An error that comes from another thread has only its message.
  const [, program, code = ''] = /^(?:spawn (.+) |\w+ )?(E[A-Z_]{2,})\b/.exec(message) ?? [];
  if (Object.hasOwn(EVENTS, code)) {
    const [text, named] = EVENTS[code]!;
    const path = program ?? / '([^']+)'/.exec(message)?.[1];
    return named && path ? tell(named, path) : tell(text);
  }
  if (DAMAGED_JSON.test(message)) return tell('damaged');
  return OWN_FAULTS.has(name) || OWN_FAULTS.has(kind) ? tell('own_fault') : message;
}
