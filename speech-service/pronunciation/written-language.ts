import { commonCode, LANGUAGE_NAMES } from '../speech/languages.ts';
import { languageInUse } from '../texts.ts';

/** One form for what people write in several: "Français" and "francais", "ภาษาไทย" and "ไทย", "हिन्दी" and "हिंदी". */
const plain = (name: string) =>
  name
    .trim()
    .toLowerCase()
    .replace(/^(?:ภาษา|(?:bahasa|tiếng|język)\s+)/, '')
    .replaceAll(/[नम]्(?=\p{L})/gu, 'ं')
    .normalize('NFD')
    .replaceAll(/[\u0300-\u036f]/g, '');

const codes = LANGUAGE_NAMES.map((name) => commonCode(name)!);

const namesIn = (reader: string) => {
  const names = new Intl.DisplayNames(reader, { type: 'language' });
  return new Map(codes.map((code) => [plain(names.of(code) ?? code), code]));
};
const ownNames = () =>
  new Map(codes.map((code) => [plain(new Intl.DisplayNames(code, { type: 'language' }).of(code) ?? code), code]));

/** For each language of the page, since a file may name one with every word. */
const known = new Map<string, ReadonlyMap<string, string>>();

function codesByName(): ReadonlyMap<string, string> {
  const reader = languageInUse();
  const names = known.get(reader) ?? new Map([...ownNames(), ...namesIn('en'), ...namesIn(reader)]);
  known.set(reader, names);
  return names;
}

/** The code of a language that somebody wrote as a code or by its name, in the page's language or its own. */
export function writtenLanguage(text: string): string {
  const written = text.trim();
  return codesByName().get(plain(written)) ?? written;
}
