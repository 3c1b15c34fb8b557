import type { SourceLine } from '#shared/wire/dubbing.ts';
import type { Call } from '../http/route.ts';
import { Refusal } from '../refusal.ts';
import { say } from '../texts.ts';
import { findTerms } from '../translation/find-terms.ts';
import type { Term } from '../translation/glossary.ts';
import { AT_ONCE, rewriteLines } from '../translation/rewrite-lines.ts';
import { languageName } from '../translation/translate-lines.ts';
import { findUntouched } from '../translation/untouched.ts';
import { type Draft, fitDrafts, reviewDrafts } from './improve-words.ts';
import { noteUntranslated } from './note-untranslated.ts';

export interface ModelWish {
  source: string;
  /** Its region counts where the translator knows several. */
  target: string;
  terms?: readonly Term[];
  /** Whether names and recurring words are looked for first. */
  findsTerms?: boolean | undefined;
  instructions?: string | undefined;
  /** Whether each translation is read a second time. */
  reviews?: boolean | undefined;
  /** Whether everything is said as briefly as may be, and translations that still take too long get a shorter wording. */
  isBrief?: boolean | undefined;
  /** Whether shorter wordings take the place of translations that take too long. */
  fits?: boolean | undefined;
  /** Whether nobody is there who could try again in a moment. */
  isUnattended?: boolean;
}

/** What became of a line: its translation, which may have a shorter wording beside it, or why it has none. */
type TranslatedLine =
  | { text: string; shorter?: string | undefined; error?: undefined }
  | { text?: undefined; error: string };

/** What became of the lines of a film. */
export interface TranslatedFilm {
  /** One for each. */
  lines: readonly TranslatedLine[];
  /** The variant of the language that it has become, where there are several. */
  region: string | undefined;
  /** Whether a language model has written them. */
  refined: boolean;
  /** Why it gave no answer for some of them, where another try may get one. */
  gaveUp?: string | undefined;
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
  const said = lines.map(({ text }) => text);
  // Lines that go to the model together are translated alike anyway.
  if (findsTerms && lines.length > AT_ONCE)
    terms.push(...((await findTerms(service.languageModels, said, { source, target, known: terms }, signal)) ?? []));
  const rules = [
    'Keep each within its "slot_seconds" when said aloud, and follow its "direction" if it has one.',
    wish.isBrief && 'Say everything in as few words as people would who have little time.',
    terms.length > 0 && `Always translate ${terms.map(inWords).join(', ')}.`,
    instructions,
  ]
    .filter(Boolean)
    .join(' ');
  const task = { source, target, rules };
  const request = `Translate these lines of a film from ${languageName(source)} into ${languageName(target)}, to be spoken \
by actors. ${rules}`;
  return await service.activity.during('translate', async () => {
    const { texts, failed, gaveUp } = await rewriteLines(
      service.languageModels,
      'cinematic_translation',
      request,
      lines,
      signal,
      wish.isUnattended,
    );
    const [reason] = failed.values();
    if (reason && texts.size === 0) throw new Refusal(502, reason);
    const first = lines.map(({ id, text }) => (text.trim() ? texts.get(id) : undefined));
    const untouched = findUntouched(said, first, task);
    let drafts = lines.flatMap((line, at): Draft[] => {
      const text = untouched.has(at) ? undefined : first[at];
      return text === undefined ? [] : [{ line, text }];
    });
    if (wish.reviews) drafts = await reviewDrafts(service, drafts, task, signal);
    const fitted = wish.fits || wish.isBrief ? await fitDrafts(service, drafts, task, signal) : drafts;
    const textOf = new Map((wish.fits ? fitted : drafts).map(({ line, text }) => [line, text]));
    const shorterOf = new Map(fitted.map(({ line, text }) => [line, text]));
    const film: TranslatedFilm = {
      region: target.split('-')[1],
      refined: true,
      gaveUp,
      lines: lines.map((line) => {
        const text = line.text.trim() ? textOf.get(line) : line.text;
        if (text !== undefined) return { text, shorter: shorterOf.get(line) };
        return { error: failed.get(line.id) ?? say('The language model did not translate this line') };
      }),
    };
    return noteUntranslated(service, film, target);
  });
}
