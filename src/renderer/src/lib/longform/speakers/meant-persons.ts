import type { Gender } from './genders.ts';
import type { People } from './people.ts';
import { NARRATOR_NAME } from './shown-name.ts';

interface Paragraph {
  opensWithSpeech: boolean;
  speaker?: string;
  /** Whom its sentences have been about so far. */
  subjects: string[];
  /** Everybody whom it has named so far, the last one last. */
  named: string[];
  /** Whom it went on about after its last speech. */
  about?: string | undefined;
  isOfStranger?: boolean;
  isOfPronoun?: boolean;
}

const begun = (opensWithSpeech: boolean): Paragraph => ({ opensWithSpeech, subjects: [], named: [] });

/** So many paragraphs later nobody knows any more who "she" was. */
const MEMORY = 24;

const GENDERS = new Map<string, Gender>([
  ['she', 'she'],
  ['he', 'he'],
]);
/** They stand for whoever tells the story. */
export const TELLERS = new Set(['i', 'we']);

const onlyOne = (names: readonly string[]): string | undefined => (new Set(names).size === 1 ? names[0] : undefined);

export type Persons = ReturnType<typeof followPersons>;

/** Follows whom a story is about, for "she said", and for verbs that name nobody. */
export function followPersons({ namedIn, subjectsOf, genderOf, isRole, isOfStranger, isOfPronoun }: People) {
  const past: Paragraph[] = [];
  let current = begun(false);
  /** Whoever has spoken last but the one who tells the story, if that is known. */
  let spoke: string | undefined;

  /** Of those before the paragraph. Whoever opens one with a speech answers whoever has just spoken. */
  function meantEarlier(
    gender: Gender | undefined,
    mayBe: (name: string) => boolean,
    said: string,
    toldToContinue: boolean,
  ): string | undefined {
    const last = past.at(-1);
    const answered = current.opensWithSpeech ? last?.speaker : undefined;
    // Hardly anybody says their own name.
    const addressed = new Set(namedIn(said));
    const fits = (name?: string): name is string =>
      name !== undefined && name !== answered && !addressed.has(name) && mayBe(name);
    const isSure = (name: string) => gender !== undefined && fits(name) && genderOf(name) === gender;

    const close = [...(last?.named ?? []), ...(current.isOfPronoun ? [] : current.named)].findLast(isSure);
    if (close) return close;
    if (current.named.length > 0 && !current.isOfPronoun) return undefined;
    if (fits(last?.about)) return last.about;
    if (gender && toldToContinue && spoke && (mayBe(spoke) || genderOf(spoke) === 'unclear')) return spoke;
    if (last?.isOfStranger && !last.speaker) return undefined;
    if (!current.opensWithSpeech && fits(last?.speaker)) return last.speaker;
    if (!gender) return [last?.opensWithSpeech ? past.at(-2)?.speaker : undefined].find(fits);
    const named = past.flatMap((paragraph) => paragraph.named);
    return named.findLast(isSure) ?? [onlyOne(named)].find(fits);
  }

  return {
    /** A chapter may begin anywhere, with anybody. */
    forget(): void {
      past.length = 0;
      spoke = undefined;
      current = begun(false);
    },
    begin(opensWithSpeech: boolean): void {
      past.push(current);
      if (past.length > MEMORY) past.shift();
      current = begun(opensWithSpeech);
    },
    tell(narration: string): void {
      const subjects = subjectsOf(narration);
      current.subjects.push(...subjects);
      current.named.push(...namedIn(narration));
      current.about = subjects.at(-1) ?? current.about;
      current.isOfStranger ??= isOfStranger(narration);
      current.isOfPronoun ??= isOfPronoun(narration);
    },
    /** `called`: as it is told. */
    say(speaker: string, called?: string): void {
      if (speaker !== NARRATOR_NAME) spoke = speaker;
      else if (called && !TELLERS.has(called.toLowerCase())) spoke = undefined;
      if (speaker === NARRATOR_NAME) return;
      current.subjects.push(speaker);
      current.named.push(speaker);
      current.speaker = speaker;
      current.about = undefined;
    },
    /** Who says something beside a pronoun, or beside a verb alone ("they"). Nobody, where it isn't clear. */
    meantBy(pronoun: string, said: string, toldToContinue: boolean): string | undefined {
      if (TELLERS.has(pronoun)) return undefined;
      const gender = GENDERS.get(pronoun);
      const mayBe = (name: string) => !gender || (genderOf(name) ?? (isRole(name) ? undefined : gender)) === gender;
      const here = current.subjects.filter(mayBe);
      if (here.length === 0)
        return current.isOfStranger ? undefined : meantEarlier(gender, mayBe, said, toldToContinue);
      const addressed = new Set(namedIn(said));
      if (here.some((name) => addressed.has(name))) return undefined;
      return onlyOne(here.filter((name) => genderOf(name) === gender)) ?? onlyOne(here);
    },
    /** Somebody else has done something since they spoke, and may be the one who speaks now. */
    isInterrupted: (speaker: string): boolean => current.about !== undefined && current.about !== speaker,
  };
}
