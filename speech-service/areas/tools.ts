/*
 * Offers small jobs on texts and sound that need no stored project: reading a direction, fitting a
 * line into its time, probing media, comparing lines with an earlier dub and evening out loudness.
 * The routes check or reshape what they are given where needed and leave the work itself to the
 * modules for dubbing, media and speech.
 */
import { join } from 'node:path';
import { fieldsOf, isRecord } from '#shared/utils/parse-record.ts';
import type { LineChanges } from '#shared/wire/dubbing.ts';
import { fitText } from '../dubbing/fit-text.ts';
import { fingerprint, sayLine, soundPrint } from '../dubbing/fingerprint.ts';
import { list, number, optional, record, text, upload } from '../http/fields.ts';
import { file } from '../http/reply.ts';
import { formRoute, jsonRoute } from '../http/route.ts';
import { probeMedia } from '../media/media.ts';
import { requireFile } from '../media/named-file.ts';
import { Refusal } from '../refusal.ts';
import { readDirection } from '../speech/direction.ts';
import { readableSound, unreadable } from '../speech/readable-sound.ts';
import { clamp } from '../speech/voice.ts';

const LONGEST_TEXT = 5000;

/**
 * Blank text ends in 422, too long text in 413. The length counts UTF-16 units of the untrimmed
 * text, so outer spaces count and an emoji can count as two; 5000 units pass, 5001 do not.
 */
function requireText(text: string) {
  if (!text.trim()) throw new Refusal(422, 'Enter text first');
  if (text.length > LONGEST_TEXT) throw new Refusal(413, `This text is longer than ${LONGEST_TEXT} characters`);
}

export const tools = [
  jsonRoute(
    'POST /tools/direction',
    { summary: 'What a description of how to speak comes to', guests: true },
    { text },
    (_, { text: words }) => {
      requireText(words);
      return readDirection(words);
    },
  ),

  jsonRoute(
    'POST /tools/rate-fit',
    { summary: 'Bring a translated line into its time', guests: true },
    { text, slot_seconds: number, target_lang: optional(text) },
    ({ service, signal }, { text: line, slot_seconds: slot, target_lang: language }) => {
      requireText(line);
      if (slot <= 0) throw new Refusal(422, 'Enter a time greater than 0 s');
      return fitText(service, { text: line, slot, language }, signal);
    },
  ),

  jsonRoute('POST /tools/probe', 'What a recording or film consists of', { path: text }, ({ signal }, { path }) =>
    probeMedia(requireFile(path), signal),
  ),

  formRoute(
    'POST /tools/probe-upload',
    { summary: 'What a recording or film that is sent consists of', guests: true },
    { media: upload },
    async ({ signal }, { media }) => {
      const found = await probeMedia(media.path, signal);
      // Only the name within format is replaced: the probe was given the path of the stored
      // upload, not the name the sender knows.
      return { ...found, format: { ...fieldsOf(fieldsOf(found)['format']), filename: media.name } };
    },
  ),

  jsonRoute(
    'POST /tools/incremental',
    { summary: 'Which lines of a dub would be heard otherwise than before', guests: true },
    { segments: list, stored_hashes: record, lang: text, voice_match: optional(text) },
    ({ service }, { segments, stored_hashes: stored, lang, voice_match: match = 'per_line' }): LineChanges => {
      // Entries that are no records are dropped. Ids become strings because the keys of
      // stored_hashes are strings: a line with id 7 is looked up as "7".
      const lines = segments.filter(isRecord).map((line) => ({ ...line, id: String(line['id']) }));
      const isFresh = (line: { id: string; [field: string]: unknown }) => {
        const { id, start, end, gain } = line;
        const said = { ...line, text: sayLine(service, line, lang) };
        // A line without a stored print cannot match, so new lines count as stale. Start, end and
        // gain go into the print beside the words.
        return stored[id] === soundPrint(fingerprint(said, lang, match), { start, end, gain });
      };
      const idsOf = (wanted: boolean) => lines.filter((line) => isFresh(line) === wanted).map(({ id }) => id);
      return { stale: idsOf(false), fresh: idsOf(true) };
    },
  ),

  formRoute(
    'POST /tools/normalize-speech',
    { summary: 'Even out the loudness of speech, up to a peak', guests: true },
    { audio: upload, target_dbfs: number },
    async (call, { audio, target_dbfs }) => {
      const from = await readableSound(audio.path, call.signal);
      const to = join(await call.folder(), 'even.wav');
      // Samples cannot hold a peak above 0 dBFS, so a target of 3 becomes 0; one of -80 becomes
      // -60.
      const peakDb = clamp(target_dbfs, -60, 0);
      // A false result from the workshop is answered in the same way as an unreadable recording.
      if (!(await call.service.workshop.run('level', { from, to, peakDb }, call.signal))) throw unreadable();
      return file(to, 'audio/wav');
    },
  ),
];
