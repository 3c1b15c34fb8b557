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

/** The running user's own home folders. The page has no environment, so there this finds nothing. */
function ownHomes(): RegExp[] {
  const env = (globalThis as { process?: { env?: Record<string, string | undefined> } }).process?.env ?? {};
  const forms = [env['HOME'], env['USERPROFILE']]
    .map((home) => home?.replace(/[/\\]+$/, '') ?? '')
    .filter((home) => home.length > 3)
    .flatMap((home) => [home, home.replaceAll('\\', '/'), home.replaceAll('\\', '\\\\')]);
  return [...new Set(forms)].map(
    (home) => new RegExp(`${home.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')}(?=$|[/\\\\\\s"'])`, 'gi'),
  );
}

/** Replaces credentials by a mark; the rest of the text stays as it is. */
export function scrubSecrets(text: string): string {
  let clean = text.replace(WEB_TOKEN, `$1${REDACTED}`);
  for (const shape of TOKEN_SHAPES) clean = clean.replace(shape, REDACTED);
  for (const secret of [SECRET_PARAMETER, PIN_PARAMETER, SECRET_FIELD]) clean = clean.replace(secret, `$1${REDACTED}`);
  return clean.replace(ADDRESS_LOGIN, `$1${REDACTED}@`);
}

/** Home folders become "~" as well. */
export function scrubText(text: string | null | undefined): string {
  let clean = scrubSecrets(text ?? '');
  for (const home of [...ownHomes(), ...GENERIC_HOMES]) clean = clean.replace(home, '~');
  return clean;
}
