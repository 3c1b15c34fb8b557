/*
 * Teaches the dictionary how words are to be said, for one saved voice or for none in particular,
 * and moves such words to and from files. Words from a request and from a file both pass through
 * toWord, which trims them and fills in defaults, and go on to the dictionary. What comes back is
 * shaped by present before it is shown or packed. Each call that names a voice checks first that
 * it exists.
 */
import * as v from 'valibot';
import { flag } from '#shared/wire/fields.ts';
import type { BodyOf } from '#shared/wire/route.ts';
import * as routes from '#shared/wire/routes/pronunciation.ts';
import { EVERY_LANGUAGE, type TaughtWord, WORD_TYPES } from '#shared/wire/taught-words.ts';
import type { Call } from '../http/route.ts';
import { serve } from '../http/serve.ts';
import { isLanguage, isSayable, type KeptWord } from '../pronunciation/dictionary.ts';
import { writtenLanguage } from '../pronunciation/written-language.ts';
import { notFound, Refusal } from '../refusal.ts';
import { say } from '../texts.ts';

/** The saved voice that is meant, or none. */
function speakerOf({ service }: Pick<Call, 'service'>, id: string | undefined): string | null {
  // An empty ID counts as no voice, while an ID that finds none is refused.
  if (!id) return null;
  if (!service.voices.find(id)) throw notFound(say('Voice not found'));
  return id;
}

type WordWish = Omit<BodyOf<typeof routes.teach>, 'profile_id'>;

/**
 * Builds what the dictionary keeps, except for the ID. A term of spaces alone is refused, but an
 * empty replacement gets through: the callers decide whether it matters. A blank language means
 * every language.
 */
function toWord(wish: WordWish, speaker: string | null): Omit<KeptWord, 'id'> {
  const { term, replacement, type = 'respelling', language, enabled = true } = wish;
  if (!term.trim()) throw new Refusal(422, say('A word is missing'));
  return {
    term: term.trim(),
    replacement: replacement.trim(),
    type,
    language: language?.trim() ? writtenLanguage(language) : EVERY_LANGUAGE,
    enabled,
    profile_id: speaker,
  };
}

const unknownLanguage = (language: string) =>
  new Refusal(
    422,
    say('“{{language}}” is not a language that Ondrelle speaks. Use a code such as en or de', { language }),
  );

/** A word that can't be said shows as switched off, whatever a file or an earlier version has made of it. */
function present(taught: KeptWord): TaughtWord {
  // The voice is left out of what is shown, since the caller named it in the request.
  const { profile_id: _, ...shown } = taught;
  return { ...shown, enabled: taught.enabled && isSayable(taught) };
}

/** A file may have been written by hand: of an entry counts what fits. */
const written = v.object({
  term: v.fallback(v.string(), ''),
  replacement: v.fallback(v.string(), ''),
  type: v.fallback(v.picklist(WORD_TYPES), 'respelling'),
  language: v.fallback(v.string(), EVERY_LANGUAGE),
  enabled: v.fallback(flag, true),
});

function readWord(entry: unknown, at: number, speaker: string | null) {
  // Each field has a fallback, so parsing fails only for an entry that is no object. A missing or
  // wrong term becomes empty text, which the check of the term catches.
  const { success, output } = v.safeParse(written, entry);
  if (!success || !output.term.trim())
    throw new Refusal(422, say('Entry {{number}} of the file has no word', { number: at + 1 }));
  // The wish is already whole here, so the defaults in toWord change nothing for an entry of a
  // file.
  return toWord(output, speaker);
}

export const pronunciation = serve(routes, {
  words: (call) => call.service.dictionary.wordsOf(speakerOf(call, call.query.profile_id)).map(present),

  teach: async (call, { profile_id, ...wish }) => {
    const added = toWord(wish, speakerOf(call, profile_id));
    // A word that is taught switched off skips both checks and can be kept unfinished. The
    // language is checked first, so its message wins if both are wrong.
    if (added.enabled && !isLanguage(added.language)) throw unknownLanguage(added.language);
    if (added.enabled && !isSayable(added))
      throw new Refusal(422, say('Write how to say “{{term}}”', { term: added.term }));
    // One word goes in as a list, so the first of the result is that word.
    const [taught] = await call.service.dictionary.teach([added]);
    return present(taught!);
  },

  enable: async ({ service: { dictionary }, params: { id } }, { enabled }) => {
    const taught = dictionary.find(id);
    // Switching off is open to any word. Switching on asks again for what teach asks for, because
    // a word may have been kept switched off or come from a file without these checks.
    if (enabled && !isLanguage(taught.language)) throw unknownLanguage(taught.language);
    if (enabled && !isSayable(taught))
      throw new Refusal(422, say('Add “{{term}}” again, and write how to say it', { term: taught.term }));
    return present(await dictionary.enable(id, enabled));
  },

  forget: async ({ service, params }) => {
    await service.dictionary.forget(params.id);
    return {};
  },

  test: (call, { text, language, profile_id }) => {
    // The dictionary is asked with undefined for no voice, where speakerOf gives null.
    const speaker = speakerOf(call, profile_id) ?? undefined;
    const substituted = call.service.dictionary.show(text, { language, speaker });
    return { changed: substituted !== text, substituted };
  },

  pack: (call) => ({
    entries: call.service.dictionary.wordsOf(speakerOf(call, call.query.profile_id)).map((taught) => {
      // The ID is dropped, as unpack doesn't read one. A word that can't be said is packed as
      // switched off, because present decides that.
      const { id: _, ...entry } = present(taught);
      return entry;
    }),
  }),

  unpack: async (call, { entries, replace = false, profile_id }) => {
    const speaker = speakerOf(call, profile_id);
    // All entries are read before the dictionary is touched, so one entry without a word refuses
    // the whole file. The third entry has index 2 and is named as entry 3.
    const words = entries.map((entry, at) => readWord(entry, at, speaker));
    // With replace, the speaker names whose words make way, and null stands for the words of no
    // voice. Whether a word can be said isn't checked here: present shows it as off if not.
    const taught = await call.service.dictionary.teach(words, replace ? { insteadOf: speaker } : {});
    return { imported: taught.length };
  },
});
