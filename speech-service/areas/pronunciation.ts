/*
 * Manages the taught words of the dictionary, either for every voice or for one saved voice. Input
 * from a form and from an imported file both pass through toWord, which trims and fills gaps, and
 * go on to dictionary.teach. Words on their way out pass through present, which hides the voice
 * they belong to. An exported file therefore names no voice, and an import gives its words to the
 * voice named in the request.
 */
import { isRecord } from '#shared/utils/parse-record.ts';
import {
  EVERY_LANGUAGE,
  type ImportedWords,
  type SpokenText,
  type TaughtWord,
  WORD_TYPES,
} from '#shared/wire/taught-words.ts';
import { flag, list, oneOf, optional, text, type Values } from '../http/fields.ts';
import { type PlainCall, jsonRoute, route } from '../http/route.ts';
import { isLanguage, isSayable, type KeptWord } from '../lexicon/dictionary.ts';
import { notFound, Refusal } from '../refusal.ts';

/**
 * Kept apart from the fields of a word, since an import names one voice for the whole file and not
 * one for each entry.
 */
const ofVoice = { profile_id: optional(text) };

const word = {
  term: text,
  replacement: text,
  type: optional(oneOf(...WORD_TYPES)),
  language: optional(text),
  enabled: optional(flag),
};

/** The saved voice that is meant, or none. */
function speakerOf({ service }: PlainCall, id: string | null | undefined): string | null {
  // A missing, null or empty id stands for every voice and gives null. An id that is given must
  // belong to a saved voice.
  if (!id) return null;
  if (!service.voices.find(id)) throw notFound('Voice');
  return id;
}

/**
 * Reads the voice from the query, for the routes that have no body.
 */
const queriedSpeaker = (call: PlainCall) => speakerOf(call, call.query.get('profile_id'));

/**
 * Brings a word into the form in which it is kept. With only a term of “ Ada ”, the result is
 * “Ada” with an empty replacement, of type respelling, for every language and switched on. A blank
 * language counts as none.
 */
function toWord(values: Partial<Values<typeof word>>, speaker: string | null): Omit<KeptWord, 'id'> {
  const { term = '', replacement = '', type = 'respelling', language, enabled = true } = values;
  if (!term.trim()) throw new Refusal(422, 'A word is missing');
  return {
    term: term.trim(),
    replacement: replacement.trim(),
    type,
    language: language?.trim() || EVERY_LANGUAGE,
    enabled,
    profile_id: speaker,
  };
}

const unknownLanguage = (language: string) =>
  new Refusal(422, `“${language}” is not a language that Ondrelle speaks. Use a code such as en or de`);

/** A word that can't be said shows as switched off, whatever a file or an earlier version has made of it. */
function present(taught: KeptWord): TaughtWord {
  // The voice is taken out of what is shown, and the stored word itself stays unchanged.
  const { profile_id: _, ...shown } = taught;
  return { ...shown, enabled: taught.enabled && isSayable(taught) };
}

/** A file may have been written by hand: whatever is no word in it is told by its place. */
function readWord(value: unknown, at: number, speaker: string | null) {
  // An entry that is no record is treated as an empty one, so it fails the check for a term below
  // with its place in the file.
  const entry = isRecord(value) ? value : {};
  // Places are counted from 1 for the reader: the entry at index 0 is told as entry 1.
  if (!text.read(entry['term'])?.trim()) throw new Refusal(422, `Entry ${at + 1} of the file has no word`);
  // The entry is read with the same field readers that check a request, and keys that are not in
  // word are left out.
  const read = Object.entries(word).map(([name, field]) => [name, field.read(entry[name])]);
  return toWord(Object.fromEntries(read) as Partial<Values<typeof word>>, speaker);
}

export const pronunciation = [
  route('GET /pronunciation', 'The taught words: those for every voice, or those of one', (call) =>
    call.service.dictionary.wordsOf(queriedSpeaker(call)).map(present),
  ),

  jsonRoute('POST /pronunciation', 'Teach a word', { ...word, ...ofVoice }, async (call, { profile_id, ...values }) => {
    const added = toWord(values, speakerOf(call, profile_id));
    // Language and wording are checked only for a word that is to be switched on, so an unfinished
    // one can still be kept switched off.
    if (added.enabled && !isLanguage(added.language)) throw unknownLanguage(added.language);
    if (added.enabled && !isSayable(added)) throw new Refusal(422, `Write how to say “${added.term}”`);
    // teach takes and returns a list; one word goes in, and the first of the result is the one to
    // show.
    const [taught] = await call.service.dictionary.teach([added]);
    return present(taught!);
  }),

  jsonRoute(
    'PUT /pronunciation/{id}',
    'Switch a taught word on or off',
    { enabled: flag },
    async ({ service: { dictionary }, params: { id = '' } }, { enabled }) => {
      const taught = dictionary.find(id);
      // Both checks apply only when switching on. Switching off works even for a word whose
      // language or wording would be refused.
      if (enabled && !isLanguage(taught.language)) throw unknownLanguage(taught.language);
      if (enabled && !isSayable(taught)) throw new Refusal(422, `Add “${taught.term}” again, and write how to say it`);
      return present(await dictionary.enable(id, enabled));
    },
  ),

  route('DELETE /pronunciation/{id}', 'Forget a taught word', async ({ service, params }) => {
    await service.dictionary.forget(params['id'] ?? '');
    return {};
  }),

  jsonRoute(
    'POST /pronunciation/test',
    'How a text is said with the taught words',
    { text, language: optional(text), ...ofVoice },
    (call, { text: written, language, profile_id }): SpokenText => {
      // Turns null, which means every voice here, into the undefined that show is given for no
      // speaker.
      const speaker = speakerOf(call, profile_id) ?? undefined;
      const substituted = call.service.dictionary.show(written, { language, speaker });
      return { changed: substituted !== written, substituted };
    },
  ),

  route('GET /pronunciation/export', 'The taught words, for a file', (call) => ({
    entries: call.service.dictionary
      .wordsOf(queriedSpeaker(call))
      .map((taught) => ({ ...present(taught), id: undefined })),
  })),

  jsonRoute(
    'POST /pronunciation/import',
    'Teach the words of a file, besides those that are there or instead of them',
    { entries: list, replace: optional(flag), ...ofVoice },
    async (call, { entries, replace = false, profile_id }): Promise<ImportedWords> => {
      const speaker = speakerOf(call, profile_id);
      // The whole file is read before anything is taught, so one entry without a word stops the
      // import and leaves the dictionary as it was.
      const words = entries.map((entry, at) => readWord(entry, at, speaker));
      // With replace, insteadOf names the voice whose words give way, and null there means the
      // words for every voice. Without it the key is left out altogether, which is not the same as
      // null.
      const taught = await call.service.dictionary.teach(words, replace ? { insteadOf: speaker } : {});
      return { imported: taught.length };
    },
  ),
];
