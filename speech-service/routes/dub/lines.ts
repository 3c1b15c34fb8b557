/*
 * Turns subtitles into timed lines for a dub, and works on lines or text that the caller sends. An
 * uploaded file and the captions that came with a video share one path: a workshop job reads the
 * file, the speakers are laid over its lines, and the cue data and original wording are stored
 * with the dub. The upload is checked for its size and for a prepared video before it enters that
 * path. The remaining handlers take their input from the request body.
 */
import { randomBytes } from 'node:crypto';
import { parseSubtitles } from '#shared/utils/subtitles.ts';
import type { DubSegment } from '#shared/wire/dub-line.ts';
import type { ImportedSubtitles } from '#shared/wire/dubbing.ts';
import * as routes from '#shared/wire/routes/dub/lines.ts';
import { CUES, noteOriginals } from '../../dubbing/captions.ts';
import { castFilm } from '../../dubbing/cast-film.ts';
import { cleanLines } from '../../dubbing/clean-lines.ts';
import type { Dub } from '../../dubbing/dubs.ts';
import { readLines } from '../../dubbing/line.ts';
import { mirrorDelivery } from '../../dubbing/mirror.ts';
import { nameSpeakers } from '../../dubbing/name-speakers.ts';
import { SPEECH } from '../../dubbing/prepare.ts';
import { speechWithoutLine } from '../../dubbing/speech-without-line.ts';
import { linesHeard, sourceLanguageOf } from '../../dubbing/transcribe.ts';
import type { Call } from '../../http/route.ts';
import { serve } from '../../http/serve.ts';
import { Refusal } from '../../refusal.ts';
import { commonCode } from '../../speech/languages.ts';
import { say } from '../../texts.ts';
import { dubOf } from './dub-of.ts';

/**
 * 32 × 1,048,576 = 33,554,432. The comparison below is strict, so a file of exactly this size is
 * still read.
 */
const LARGEST_SUBTITLES = 32 * 2 ** 20;
const tooLong = () => new Refusal(413, say('This file is too large for subtitles'));

/** Who speaks when. Where nobody has listened to the words, the voices alone are told apart. */
async function speakersOf({ service, signal }: Call, dub: Dub): Promise<readonly DubSegment[]> {
  const heard = linesHeard(dub);
  if (heard.length > 0) return heard;
  // The stretches get an empty text so that they have the shape of lines. Without stored speech
  // the list is empty and castFilm still runs.
  const speech = (dub.read(SPEECH) ?? []).map((stretch) => ({ ...stretch, text: '' }));
  const told = await service.activity.during('transcribe', () => castFilm(service, dub, speech, { signal }));
  return told.segments;
}

/**
 * Every refusal here, and the search for speakers, comes before the first write. A file that is
 * turned down, or a call that fails by then, leaves the stored cues and the originals as this
 * function found them.
 */
async function takeSubtitles(call: Call, dub: Dub, path: string): Promise<ImportedSubtitles> {
  const name = randomBytes(4).toString('hex');
  const seconds = dub.facts.seconds ?? 0;
  const read = await call.service.workshop.run('readSubtitles', { path, name, seconds }, call.signal);
  if (read === 'too long') throw tooLong();
  if (read === 'unreadable')
    throw new Refusal(
      422,
      say('The letters of this file cannot be made out. Save it as UTF-8 text, then import it again'),
    );
  // What is in kept goes to the stored cues and stays out of the answer; segments and stats go on
  // to the caller.
  const { kept, ...lines } = read;
  if (lines.segments.length === 0)
    throw new Refusal(
      422,
      lines.stats.dropped_after_end > 0
        ? say(
            'These subtitles begin after the end of the video. They may belong to another video, or to a longer version',
          )
        : say('No subtitles were found in this file. It has to be an SRT or WebVTT file'),
    );
  const speakers = await speakersOf(call, dub);
  // The new entries are spread over the known ones: an equal key is replaced, other keys remain
  // from earlier imports.
  await dub.file(CUES).change((known) => ({ ...known, ...kept }));
  await noteOriginals(dub, lines.segments);
  const uncovered = speechWithoutLine(dub.read(SPEECH) ?? [], lines.segments);
  return {
    segments: nameSpeakers(lines.segments, speakers),
    stats: { ...lines.stats, seconds_without_line: uncovered },
  };
}

export const lines = serve(routes, {
  importSubtitles: async (call, { file }) => {
    if (file.size > LARGEST_SUBTITLES) throw tooLong();
    const dub = dubOf(call);
    // Only undefined is refused. A value of false passes, since it also shows that the question
    // was settled.
    if (dub.facts.hasBackground === undefined) throw new Refusal(409, say('This video is not prepared yet'));
    const taken = await takeSubtitles(call, dub, file.path);
    const text = taken.segments.map((line) => line.text).join(' ');
    // An empty language counts as none here, so the guess from the joined text of all lines is
    // used for it too.
    return { ...taken, source_lang: dub.facts.language || commonCode('Auto', text, sourceLanguageOf(dub)) };
  },

  takeCaptions: async (call) => {
    const dub = dubOf(call);
    const { captions, language } = dub.facts;
    if (!captions) throw new Refusal(404, say('No captions came with this video'));
    const { segments } = await takeSubtitles(call, dub, dub.pathOf(captions.file));
    // A caption language such as "pt-BR" gives "pt" when the dub has no language of its own.
    // Splitting always yields a first piece, so the assertion holds. The full tag is answered
    // beside it.
    return { segments, source_lang: language ?? captions.language.split('-', 1)[0]!, caption_lang: captions.language };
  },

  clean: (call, { segments }) => {
    dubOf(call);
    return { segments: cleanLines(readLines(segments)) };
  },

  mirror: async (call, { segments }) => ({
    segments: await mirrorDelivery(call.service, dubOf(call), readLines(segments), call.signal),
    source: 'film',
  }),

  readPasted: (_, { text }) => ({
    segments: parseSubtitles(text).cues.map(({ start, end, text: words }) => ({ start, end, text: words })),
  }),
});
