/*
 * Fits, speaks and checks the lines of a dub. Making the whole track is a job whose id is
 * answered, while a preview speaks one line at once and sends the sound back. Both use the dub for
 * voices and both limit or check what the request asks before speaking. Fitting needs no dub, as
 * it works on the sent lines alone.
 */
import { join } from 'node:path';
import * as v from 'valibot';
import { autoProfileId } from '#shared/utils/auto-profile-id.ts';
import { clamp } from '#shared/utils/clamp.ts';
import { readAs } from '#shared/utils/stored.ts';
import { misfit } from '#shared/wire/dubbing.ts';
import * as routes from '#shared/wire/routes/dub/speech.ts';
import { fitWords } from '../../dubbing/fit-words.ts';
import { generate, isRecorded } from '../../dubbing/generate.ts';
import { speakInto } from '../../dubbing/speak-into.ts';
import { readLines } from '../../dubbing/line.ts';
import { castLines, clipOfSpeaker } from '../../dubbing/line-voices.ts';
import { mannerOf } from '../../dubbing/manner.ts';
import { linesHeard } from '../../dubbing/transcribe.ts';
import { verify } from '../../dubbing/verify.ts';
import { requireCode } from '../../dubbing/track.ts';
import { file } from '../../http/reply.ts';
import { serve } from '../../http/serve.ts';
import { Refusal } from '../../refusal.ts';
import { commonCode, languageOf } from '../../speech/languages.ts';
import { speak } from '../../studio/studio.ts';
import { say } from '../../texts.ts';
import { dubOf } from './dub-of.ts';

/** People choose a language by its name; some names are known here by their code only. */
const spokenBy = (name: string, code: string) => (languageOf(name, '') ? name : code);

export const speech = serve(routes, {
  fit: async ({ service, signal }, { segments, target_lang: language, translation_instructions: instructions }) => {
    // A list with even one line of the wrong shape gives nothing back, and the whole request is
    // refused rather than fitted in part.
    const misfits = readAs(v.array(misfit), segments);
    if (!misfits) throw new Refusal(422, say('Each line needs an id, a text and both of its times'));
    return { segments: await fitWords(service, misfits, { language, instructions }, signal) };
  },

  verify: (call) =>
    call.service.activity.during('transcribe', () =>
      verify(call.service, dubOf(call), call.query.lang ?? '', call.signal),
    ),

  generate: async (call, wish) => {
    // Comes before the job is made, so a code that is refused here starts nothing.
    requireCode(wish.language_code);
    const job = await generate(call.service, dubOf(call), {
      lines: readLines(wish.segments, wish.segment_ids),
      only: wish.regen_only?.map(String) ?? null,
      heard: wish.stored_hashes,
      language: spokenBy(wish.language, wish.language_code),
      code: wish.language_code,
      ...mannerOf(wish),
    });
    return { task_id: job.id };
  },

  preview: async (
    call,
    { segment_id: id, text, language, instruct = '', profile_id = '', heard = [], speed, duration },
  ) => {
    const { service, signal } = call;
    // A previewed line has no place in the film, hence both times are 0. Its real length, if one
    // is wanted, travels separately as duration.
    const line = { id, start: 0, end: 0, text, profile_id, instruct };
    // Each entry of heard is laid over the previewed line: its own fields win, and what it lacks
    // is borrowed from that line.
    const told = heard.map((at) => ({ ...line, ...at }));
    const manner = { instruct, follow: false };
    const dub = dubOf(call);
    // castLines looks at all the given lines together and answers with a function from a line to
    // its voice. The previewed line has to be in the list as well as being asked for.
    const { voice } = await (await castLines(service, dub, [...told, line], manner, signal))(line);
    const path = join(await call.folder(), 'line.wav');
    const recorded = isRecorded(dub, commonCode(language) ?? '') ?? false;
    // Lines from the transcript carry a speaker, not a profile, so the profile id is derived from
    // the speaker. They serve only when the caller sent no heard lines.
    const known = linesHeard(dub).map((one) => ({ ...one, profile_id: autoProfileId(one.speaker_id ?? '') }));
    const clip = clipOfSpeaker(dub, told.length > 0 ? told : known, line);
    // A missing speed means 1, and others are held between 0.25 and 4: a wish for 10 becomes 4.
    const spoken = { text, language, speaker: profile_id, voice, clip, recorded, speed: clamp(speed ?? 1, 0.25, 4) };
    const time = { slot: duration ?? 0, gap: 0, timing: 'strict_slot' as const, fit: {} };
    // A duration of 2.5 is spoken into a slot of 2.5 with no gap to spill into. A missing
    // duration, or 0, means speech at its natural length.
    await (duration ? speakInto(service, spoken, time, path, signal) : speak(service, spoken, path, signal));
    return file(path, 'audio/wav');
  },
});
