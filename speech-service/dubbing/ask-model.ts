import type { SourceLine } from '#shared/wire/dubbing.ts';
import type { Call } from '../http/route.ts';
import { Refusal } from '../refusal.ts';
import { say } from '../texts.ts';
import { findTerms } from '../translation/find-terms.ts';
import type { Term } from '../translation/glossary.ts';
import { AT_ONCE, rewriteLines } from '../translation/rewrite-lines.ts';
import { languageName } from '../translation/translate-lines.ts';

export interface ModelWish {
  source: string;
  /** Its region counts where the translator knows several. */
  target: string;
  terms?: readonly Term[];
  /** Whether names and recurring words are looked for first. */
  findsTerms?: boolean | undefined;
  instructions?: string | undefined;
}

/** What became of the lines of a film. */
export interface TranslatedFilm {
  /** One for each line; `undefined` for a line that has no translation. */
  texts: readonly (string | undefined)[];
  /** The variant of the language that it has become, where there are several. */
  region: string | undefined;
  /** Why lines have none. */
  lack: string;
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
  if (failed && texts.size === 0)
    throw new Refusal(502, say('The language model did not answer as it should. Try again'));
  return {
    region: target.split('-')[1],
    lack: say('The language model left this line out'),
    refined: true,
    texts: lines.map(({ id, text }) => (text.trim() ? texts.get(id) : text)),
  };
}
