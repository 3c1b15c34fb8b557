/** The one rule set for text that may leave the machine: reports, diagnostics, logs for support. */

export const REDACTED = '***REDACTED***';

/** Found anywhere, also inside a longer word: a log may glue a token to anything. */
const TOKEN_SHAPES = [
  /hf_[A-Za-z0-9]{30,}/g,
  /github_pat_[A-Za-z0-9_]{20,}/g,
  /gh[pousr]_[A-Za-z0-9]{30,}/g,
  /sk-[\w-]{20,}/g,
  /AIza[\w-]{35}/g,
  /xox[baprs]-[A-Za-z0-9-]{10,}/g,
  /AKIA[A-Z0-9]{16}/g,
  /kss_(?:admin_session|ws_ticket)_[\w-]{16,}/g,
  /bearer\s+[\w.-]{16,}/gi,
];

/**
 * A web token, also at the end of a longer word. Looking at the whole form first keeps long encoded data, in which
 * every third letter can look like a beginning, from taking minutes.
 */
const WEB_TOKEN = /(?<![\w-])(?=[\w-]+\.[\w-]{8,}\.[\w-]{6})([\w-]*?)eyJ[\w-]{8,}\.[\w-]{8,}\.[\w-]{6,}/g;

const SECRET_NAMES = '(?:(?:access|auth)[_-]?token|api[_-]?key|token|secret|password|passwd|pwd|ws_ticket)';
const SECRET_PARAMETER = new RegExp(`(${SECRET_NAMES}=)[^&\\s"'#]{6,}`, 'gi');
/** Access PINs are short, and "pin" ends many harmless words: only a parameter of exactly that name counts. */
const PIN_PARAMETER = /(?<![\w-])(pin=)[^&\s"'#]{4,}/gi;
/** A field of a quoted record, as JSON or as a Python program prints it. */
const SECRET_FIELD = new RegExp(
  `((["'])(?:[\\w-]*${SECRET_NAMES}|pin)\\2\\s*:\\s*(["']))(?:\\\\.|(?!\\3)[^\\\\\\n]){4,}`,
  'gi',
);

/** Of `scheme://name:password@host`: a password may hold an "@" of its own. */
const ADDRESS_LOGIN = /(:\/\/)[^\s/?#@"':]*:[^\s/?#"']*@/g;

/** From the beginning of a word, so that long data without an "@" is read but once. A login in an address leaves its host. */
const EMAIL = /(?<![\w.%+-]|:\/\/)[\w.%+-]+@[\w-]+(?:\.[\w-]+)*\.[a-z]{2,}/gi;

const SPACED_NAME = '[^/\\s"\'\\0]+(?: [^/\\s"\'\\0]+)+(?=/)';
const PLAIN_NAME = '[^/\\s"\']+';
const WINDOWS_SPACED_NAME = '[^\\\\\\s"\'\\0]+(?: [^\\\\\\s"\'\\0]+)+(?=\\\\)';
const WINDOWS_PLAIN_NAME = '[^\\\\\\s"\']+';
/** Programs that quote a path double its backslashes, so both forms are home folders. */
const homeForms = (name: string, windowsName: string) => [
  new RegExp(`(?:file:///)?[a-z]:/Users/${name}`, 'gi'),
  new RegExp(`/Users/${name}`, 'gi'),
  new RegExp(`/home/${name}`, 'gi'),
  new RegExp(`[a-z]:\\\\{1,2}Users\\\\{1,2}${windowsName}`, 'gi'),
];
/** Spaced names first, so that "Jane Doe" goes whole. */
const GENERIC_HOMES = [...homeForms(SPACED_NAME, WINDOWS_SPACED_NAME), ...homeForms(PLAIN_NAME, WINDOWS_PLAIN_NAME)];

/** The page has none. */
const environment = (): Record<string, string | undefined> =>
  (globalThis as { process?: { env?: Record<string, string | undefined> } }).process?.env ?? {};

const literally = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, String.raw`\$&`);

/** The running user's own home folders. */
function ownHomes(): RegExp[] {
  const env = environment();
  const forms = [env['HOME'], env['USERPROFILE']]
    .map((home) => home?.replace(/[/\\]+$/, '') ?? '')
    .filter((home) => home.length > 3)
    .flatMap((home) => [home, home.replaceAll('\\', '/'), home.replaceAll('\\', '\\\\')]);
  return [...new Set(forms)].map((home) => new RegExp(`${literally(home)}(?=$|[/\\\\\\s"'])`, 'gi'));
}

/** Replaces credentials by a mark; the rest of the text stays as it is. */
export function scrubSecrets(text: string): string {
  let clean = text.replace(WEB_TOKEN, `$1${REDACTED}`);
  for (const shape of TOKEN_SHAPES) clean = clean.replace(shape, REDACTED);
  for (const secret of [SECRET_PARAMETER, PIN_PARAMETER, SECRET_FIELD]) clean = clean.replace(secret, `$1${REDACTED}`);
  return clean.replace(ADDRESS_LOGIN, `$1${REDACTED}@`);
}

/** Home folders become "~" as well, and nobody's e-mail address stays. */
export function scrubText(text: string | null | undefined): string {
  let clean = scrubSecrets(text ?? '').replace(EMAIL, REDACTED);
  for (const home of [...ownHomes(), ...GENERIC_HOMES]) clean = clean.replace(home, '~');
  return clean;
}

/** Accounts that are nobody's name, and words that a report needs. */
const NAMELESS =
  /^(?:.|root|user|users|admin|administrator|guest|public|shared|default|home|app|dev|node|runner|ubuntu)$/i;

const lastName = (path: string | undefined) => path?.split(/[/\\]/).filter(Boolean).at(-1);

/** Whose home folders a text names, and who runs this process. */
export function accountNames(text: string): string[] {
  const { USER, LOGNAME, USERNAME, HOME, USERPROFILE } = environment();
  const homes = [HOME, USERPROFILE, ...GENERIC_HOMES.flatMap((home) => text.match(home) ?? [])];
  const names = [USER, LOGNAME, USERNAME, ...homes.map(lastName)];
  return [...new Set(names.map((name = '') => name.replace(/[^\p{L}\p{N}]+$/u, '')))].filter(
    (name) => name !== '' && !NAMELESS.test(name),
  );
}

/**
 * For what others get to read. The names of accounts also stand in those of computers, drives and files: give all that
 * the text was made of to `accountNames` first.
 */
export function scrubPublic(text: string | null | undefined, names: readonly string[]): string {
  const clean = scrubText(text);
  if (names.length === 0) return clean;
  const any = names
    .toSorted((one, other) => other.length - one.length)
    .map(literally)
    .join('|');
  return clean.replace(new RegExp(String.raw`(?<![\p{L}\p{N}_])(?:${any})(?![\p{L}\p{N}_])`, 'giu'), REDACTED);
}
