import type { SourceLine } from '#shared/wire/dubbing.ts';
import type { Call } from '../http/route.ts';
import { Refusal } from '../refusal.ts';
import { say } from '../texts.ts';
import { findTerms } from '../translation/find-terms.ts';
import type { Term } from '../translation/glossary.ts';
import { AT_ONCE, rewriteLines } from '../translation/rewrite-lines.ts';
import { languageName } from '../translation/translate-lines.ts';
import { findUntouched } from '../translation/untouched.ts';

export interface ModelWish {
  source: string;
  /** Its region counts where the translator knows several. */
  target: string;
  terms?: readonly Term[];
  /** Whether names and recurring words are looked for first. */
  findsTerms?: boolean | undefined;
  instructions?: string | undefined;
}

/** What became of a line: its translation, or why it has none. */
type TranslatedLine = { text: string; error?: undefined } | { text?: undefined; error: string };

/** What became of the lines of a film. */
export interface TranslatedFilm {
  /** One for each. */
  lines: readonly TranslatedLine[];
  /** The variant of the language that it has become, where there are several. */
  region: string | undefined;
  /** Whether a language model has written them. */
  refined: boolean;
}

const inWords = ({ source, target, note }: Term) =>
  `"${source.trim()}" as "${target.trim()}"${note?.trim() ? ` (${note.trim()})` : ''}`;

/** Has a language model translate as somebody would who knows the whole film. */
export async function askModel(
  { service, signal }: Pick<Call, 'service' | 'signal'>,
  lines: readonly SourceLine[],
  { source, target, instructions = '', findsTerms = false, ...wish }: ModelWish,
): Promise<TranslatedFilm> {
  const terms = [...(wish.terms ?? [])];
  // Lines that go to the model together are translated alike anyway.
  if (findsTerms && lines.length > AT_ONCE) {
    const texts = lines.map(({ text }) => text);
    terms.push(...((await findTerms(service.languageModels, texts, { source, target, known: terms }, signal)) ?? []));
  }
  const task = [
    `Translate these lines of a film from ${languageName(source)} into ${languageName(target)}, to be spoken by actors.`,
    'Keep each within its "slot_seconds" when said aloud, and follow its "direction" if it has one.',
    terms.length > 0 ? `Always translate ${terms.map(inWords).join(', ')}.` : '',
    instructions,
  ];
  const { texts, failed } = await service.activity.during('translate', () =>
    rewriteLines(service.languageModels, 'cinematic_translation', task.join(' '), lines, signal),
  );
  const [reason] = failed.values();
  if (reason && texts.size === 0) throw new Refusal(502, reason);
  const translated = lines.map(({ id, text }) => (text.trim() ? texts.get(id) : text));
  const untouched = findUntouched(
    lines.map(({ text }) => text),
    translated,
    { source, target },
  );
  return {
    region: target.split('-')[1],
    refined: true,
    lines: translated.map((text, at) => {
      if (text !== undefined && !untouched.has(at)) return { text };
      return { error: failed.get(lines[at]!.id) ?? say('The language model did not translate this line') };
    }),
  };
}
