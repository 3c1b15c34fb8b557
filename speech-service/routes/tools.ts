/*
 * Offers single steps of the work on speech and film for use on their own: reading directions,
 * fitting text to a time, probing media, finding changed lines and levelling a sound. Most of the
 * work is done by the modules called here; these routes check the input and shape the answer. Only
 * changedLines has real logic of its own.
 */
import { join } from 'node:path';
import { clamp } from '#shared/utils/clamp.ts';
import { fieldsOf } from '#shared/utils/parse-record.ts';
import type { DubSegment } from '#shared/wire/dub-line.ts';
import * as routes from '#shared/wire/routes/tools.ts';
import { fitText } from '../dubbing/fit-text.ts';
import { fingerprint, printsOf, sayLine, soundPrint } from '../dubbing/fingerprint.ts';
import { nameLines } from '../dubbing/line.ts';
import { mannerOf } from '../dubbing/manner.ts';
import { readTrack } from '../dubbing/track.ts';
import { file } from '../http/reply.ts';
import { serve } from '../http/serve.ts';
import { probeMedia } from '../media/media.ts';
import { requireFile } from '../media/named-file.ts';
import { Refusal } from '../refusal.ts';
import { readDirection } from '../speech/direction.ts';
import { readableSound, unreadable } from '../sound/readable-sound.ts';
import { say } from '../texts.ts';

const LONGEST_TEXT = 5000;

/**
 * Trimming serves only the test for blank text. The length is taken with outer spaces, and exactly
 * 5000 characters still pass.
 */
function requireText(text: string) {
  if (!text.trim()) throw new Refusal(422, say('Enter text first'));
  if (text.length > LONGEST_TEXT)
    throw new Refusal(413, say('This text is longer than {{most}} characters', { most: LONGEST_TEXT }));
}

export const tools = serve(routes, {
  direction: (_, { text }) => {
    requireText(text);
    return readDirection(text);
  },

  fit: ({ service, signal }, { text, slot_seconds: slot, target_lang: language }) => {
    requireText(text);
    if (slot <= 0) throw new Refusal(422, say('Enter a time greater than 0 s'));
    return fitText(service, { text, slot, language }, signal);
  },

  probe: ({ signal }, { path }) => probeMedia(requireFile(path), signal),

  probeUpload: async ({ signal }, { media }) => {
    const found = await probeMedia(media.path, signal);
    // The name the user gave replaces the one found by probing, which looked at the path of the
    // upload. It has to come after the spread to win.
    return { ...found, format: { ...fieldsOf(found['format']), filename: media.name } };
  },

  // Compares the print of each line as it would be spoken now with the print it was last spoken
  // with. With prints for a and b, and lines a (unchanged) and c, the answer is fresh a, stale c,
  // removed b.
  changedLines: ({ service }, { segments, stored_hashes: stored, lang, job_id: film, ...wish }) => {
    const lines = nameLines(segments);
    const manner = mannerOf(wish);
    // With a film, the prints come from its saved track and those sent along are ignored. Without
    // a track in this language there are no lines to take prints from.
    const heard = film === undefined ? stored : printsOf(readTrack(service.dubs.require(film), lang)?.lines ?? []);
    const isFresh = (line: DubSegment) => {
      // The print is made from the text as sayLine gives it, not as written in the segment.
      const said = { ...line, text: sayLine(service, line, lang) };
      return heard[line.id] === soundPrint(fingerprint(said, lang, manner), line);
    };
    const idsOf = (wanted: boolean) => lines.filter((line) => isFresh(line) === wanted).map(({ id }) => id);
    const there = new Set(lines.map(({ id }) => id));
    const removed = Object.keys(heard).filter((id) => !there.has(id));
    return { stale: idsOf(false), fresh: idsOf(true), removed };
  },

  level: async (call, { audio, target_dbfs }) => {
    const from = await readableSound(audio.path, call.signal);
    const to = join(await call.folder(), 'even.wav');
    // Held between -60 and 0: a wish for 6 becomes 0.
    const peakDb = clamp(target_dbfs, -60, 0);
    if (!(await call.service.workshop.run('level', { from, to, peakDb }, call.signal))) throw unreadable();
    return file(to, 'audio/wav');
  },
});
