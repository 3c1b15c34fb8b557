import { literally } from './literally.ts';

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
  /[rs]k_(?:live|test)_[A-Za-z0-9]{10,}/g,
  /kss_(?:admin_session|ws_ticket)_[\w-]{16,}/g,
  /bearer\s+[\w.-]{16,}/gi,
];

/**
 * A web token, also at the end of a longer word. Looking at the whole form first keeps long encoded data, in which
 * every third letter can look like a beginning, from taking minutes.
 */
const WEB_TOKEN = /(?<![\w-])(?=[\w-]+\.[\w-]{8,}\.[\w-]{6})([\w-]*?)eyJ[\w-]{8,}\.[\w-]{8,}\.[\w-]{6,}/g;

/** What the names of secrets end in. */
const KEY = '(?:token|ws_ticket|(?:api|secret|private|access|auth|subscription)[ _-]?key)';
const PASSWORD = '(?:secret|password|passphrase|passwd|pwd)';
/** Of signed links and logins. "bypass" and "compass" are none, but "db_pass" and "X-Amz-Signature" are. */
const FIELD = String.raw`(?<![^\W_])(?:pass|sig|signature|credential)`;
/** Access PINs are short, and "pin" ends many harmless words: only a field of exactly that name counts. */
const PIN = String.raw`(?<![\w-])pin`;
/** Of a name that may stand in quotes, themselves quoted. */
const COLON = String.raw`\\?["']?[ \t]{0,3}(?::|(?<=[ \t])=)[ \t]{0,3}`;
/** As people write it in a message: "the password is …". */
const SAID = String.raw`[ \t]{1,3}(?:is:?[ \t]{1,3})?`;
/** "Token: missing" tells something, and so does where to get one. */
const PROSE = String.raw`https?:|[a-z]{1,12}(?![^\s"',.;:)])`;

/** Each keeps what its first group holds. */
const NAMED_SECRETS = [
  // ?token=…
  String.raw`((?:${KEY}|${PASSWORD}|${FIELD})=)[^&\s"'#]{6,}`,
  String.raw`(${PIN}=)[^&\s"'#]{4,}`,
  // "token": "…", as JSON or as a Python program prints it, and password='…'
  String.raw`((?:${KEY}|${PASSWORD}|${FIELD}|${PIN})\\?["']?\s*[:=]\s*(\\?["']))(?:(?!\2)(?:\\.|[^\\\n])){4,}`,
  // Authorization: Basic …
  String.raw`(authorization${COLON}\\?["']?)(?:[\w-]+[ \t]+)?[^\s"'\\]{4,}`,
  String.raw`(cookie${COLON}\\?["']?)[^\s"'=;]{1,100}=\\?["']?[^"'\\\r\n]+`,
  // --token …, also in a list of arguments
  String.raw`(?<![\w-])(--[\w-]*(?:${KEY}|${PASSWORD}|${FIELD})["']?,?[ \t]{1,3})(?:"[^"\n]+"|'[^'\n]+'|[^\s"'-][^\s"']{3,})`,
  // passphrase: several words
  String.raw`(passphrase${COLON})[^\s"']+(?:(?<![,;.])[ \t][^\s"']+){1,11}`,
  // password: …
  String.raw`(${PASSWORD}${COLON})[^\s"']{6,}`,
  String.raw`(${KEY}${COLON})(?!${PROSE})[^\s"']{6,}`,
  // pass: …, but not "pass: 12/1024"
  String.raw`(${FIELD}${COLON})(?!${PROSE}|\d+[/.:x]\d)[^\s"']{6,}`,
  // Password is …, apikey …: without a colon only what can't be a word, and of a model's tokens no number or time
  String.raw`(${PASSWORD}${SAID})(?![/~])(?=[^\s"']*\d)[^\s"']{6,}`,
  String.raw`(${KEY}${SAID})(?=[\w-]*\d)(?=[\w-]*[a-z])[\w-]{6}[^\s"']*`,
  String.raw`(${PIN}(?:${COLON}|[ \t]))\d{4,}`,
  String.raw`(auth-key[ \t]{1,3})[^\s"']{6,}`,
].map((form) => new RegExp(form, 'gi'));

/** Of `scheme://name:password@host` or `scheme://token@host`: a password may hold an "@" of its own. */
const ADDRESS_LOGIN = /(:\/\/)[^\s/?#@"':]*(?::[^\s/?#"']*)?@/g;

/** From the beginning of a word, so that long data without an "@" is read but once. A login in an address leaves its host. */
const EMAIL =
  /(?<![\p{L}\p{N}_.%+-]|:\/\/)[\p{L}\p{N}_.%+-]+(?:'[\p{L}\p{N}_.%+-]+){0,2}@[\p{L}\p{N}_-]+(?:\.[\p{L}\p{N}_-]+)*\.\p{L}{2,}/gu;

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
export const GENERIC_HOMES = [
  ...homeForms(SPACED_NAME, WINDOWS_SPACED_NAME),
  ...homeForms(PLAIN_NAME, WINDOWS_PLAIN_NAME),
];

/** The page has none. */
export const environment = (): Record<string, string | undefined> =>
  (globalThis as { process?: { env?: Record<string, string | undefined> } }).process?.env ?? {};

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
  for (const secret of NAMED_SECRETS) clean = clean.replace(secret, `$1${REDACTED}`);
  return clean.replace(ADDRESS_LOGIN, `$1${REDACTED}@`);
}

/** Home folders become "~" as well, and nobody's e-mail address stays. */
export function scrubText(text: string | null | undefined): string {
  let clean = scrubSecrets(text ?? '').replace(EMAIL, REDACTED);
  for (const home of [...ownHomes(), ...GENERIC_HOMES]) clean = clean.replace(home, '~');
  return clean;
}
