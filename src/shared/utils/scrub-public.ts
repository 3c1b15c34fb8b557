import { literally } from './literally.ts';
import { environment, GENERIC_HOMES, REDACTED, scrubText } from './scrub.ts';

/** Accounts that are nobody's name, or whose name is a word that reports are made of: systems, labels, this application. */
const NAMELESS = new Set(
  `root user users admin administrator guest public shared default home app dev node runner test
  ondrelle kestrane linux windows darwin macos mac debian ubuntu fedora arch alpine mint manjaro suse centos rocky nixos
  platform system os version build commit python device gpu cpu ram vram memory disk runtime uv path flags model models
  engine engines backend frontend speech voice voices tts asr llm error failure summary shell window browser environment
  stage phase region progress setup status signal code exit managed local remote connection log logs data uptime
  diagnostics`.split(/\s+/),
);

/** Of addresses only the path: what is asked for may name a file of this computer. */
const WEB_PATH = /https?:\/\/[^\s"'?#]*/gi;

/** With its country: other long numbers are sizes and times. */
const PHONE = /(?<![\w+])\+\d(?:[ ().-]{0,2}\d){7,14}(?!\d)/g;

/** Without its country only a word before it tells it from other numbers, and a colon after it makes it a time. */
const NATIONAL_PHONE =
  /(?<![^\W_])((?:call(?:ed|er|ing)?|dial(?:l?ed|l?ing)?|from|to|at|on|or|number|(?:tele)?phone|tel|mobile)["']?[\s:=.]{1,3}["']?)\(?00?[1-9](?:[ ()./-]{0,2}\d){7,12}(?![\w:])/gi;

const lastName = (path: string | undefined) => path?.split(/[/\\]/).filter(Boolean).at(-1);

/** All texts in a value, as they are: in JSON a line break would become part of a name. */
export const textsIn = (value: unknown): string[] =>
  typeof value === 'string' ? [value] : Object.values(Object(value) as object).flatMap(textsIn);

function homesIn(text: string): string[] {
  const files = text.replace(WEB_PATH, '').replace(/%2F/gi, '/').replace(/%5C/gi, '\\');
  // A Mac writes "/Users"; in small letters it is a request without its host.
  return GENERIC_HOMES.flatMap((home) => files.match(home) ?? []).filter((home) => !home.startsWith('/users/'));
}

/** Whose home folders the texts in a value name, and who runs this process. */
export function accountNames(source: unknown): string[] {
  const { USER, LOGNAME, USERNAME, HOME, USERPROFILE } = environment();
  const homes = [HOME, USERPROFILE, ...textsIn(source).flatMap(homesIn)];
  const names = [USER, LOGNAME, USERNAME, ...homes.map(lastName)];
  return [...new Set(names.map((name = '') => name.replace(/[^\p{L}\p{N}]+$/u, '')))].filter(
    (name) => name.length > 1 && !NAMELESS.has(name.toLowerCase()),
  );
}

/**
 * For what others get to read. The names of accounts also stand in those of computers, drives and files: give all that
 * the text was made of to `accountNames` first.
 */
export function scrubPublic(text: string | null | undefined, names: readonly string[]): string {
  const clean = scrubText(text).replace(PHONE, REDACTED).replace(NATIONAL_PHONE, `$1${REDACTED}`);
  if (names.length === 0) return clean;
  const any = names
    .toSorted((one, other) => other.length - one.length)
    .map(literally)
    .join('|');
  // "Quills-MacBook" is Quill's, and "%2Fquill" a folder in an address.
  return clean.replace(
    new RegExp(String.raw`(?:(?<![\p{L}\p{N}])|(?<=%[\da-f]{2}))(?:${any})s?(?![\p{L}\p{N}])`, 'giu'),
    REDACTED,
  );
}
