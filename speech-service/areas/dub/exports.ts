/*
 * Gives out what a dub consists of: its source, pictures, previews, subtitles, mixed sound,
 * finished film and zipped parts. A request names the dub in its path and the language in its
 * query, and dubOf finds the dub and makes it the current one. Subtitles are written in memory and
 * previews come from helpers that return a path, while the film, the MP3 and the zips are built in
 * the folder of the call and counted as export activity. The zips need their parts on disk first,
 * so voices, background and captions are written before packing starts.
 */
import { join } from 'node:path';
import { writeFile } from 'node:fs/promises';
import { captionsOf, keepLines, ORIGINAL, readable } from '../../dubbing/captions.ts';
import { CLIPS } from '../../dubbing/generate.ts';
import { readLines } from '../../dubbing/line.ts';
import { makeFilm } from '../../dubbing/make-film.ts';
import { layBackground, layVoices } from '../../dubbing/mix.ts';
import { LONG_RUN_S } from '../../dubbing/film-sound.ts';
import { onsetsOf } from '../../dubbing/onsets.ts';
import { dubbedSound, playableSource, poster, previewFilm } from '../../dubbing/previews.ts';
import { requireTrack, timeOf } from '../../dubbing/track.ts';
import { type Caption, writeAss, writeSrt, writeVtt } from '../../dubbing/write-subtitles.ts';
import { list, optional, text } from '../../http/fields.ts';
import { bytes, file } from '../../http/reply.ts';
import { type PlainCall, jsonRoute, route } from '../../http/route.ts';
import { convertMedia } from '../../media/media.ts';
import { notFound } from '../../refusal.ts';
import { clamp } from '../../speech/voice.ts';
import { LARGEST_ZIP, writeZip, type ZipEntry } from '#node/zip/write-zip.ts';
import { portableFilename } from '#shared/utils/portable-filename.ts';
import type { DubOnsets } from '#shared/wire/dubbing.ts';
import { dubOf } from './intake.ts';

/**
 * Only the exact word true switches an option on; "1", "TRUE" and a missing value leave it off.
 */
const isOn = ({ query }: PlainCall, name: string) => query.get(name) === 'true';
/**
 * An empty lang counts as missing, which is why this uses || and not ??.
 */
const languageIn = ({ query }: PlainCall) => query.get('lang') || ORIGINAL;

/**
 * The background stays unless preserve_bg is exactly "false". A level that is no number becomes 1,
 * and others are held between 0 and 4: "9" gives 4, "0.5" stays 0.5 and "loud" gives 1.
 */
function backgroundIn({ query }: PlainCall) {
  const level = Number(query.get('bed_level') ?? 1);
  return { background: query.get('preserve_bg') !== 'false', level: Number.isFinite(level) ? clamp(level, 0, 4) : 1 };
}

/**
 * Gathers what the mixing and film helpers share: one dub, one folder for their files and the
 * signal that stops them when the call ends early.
 */
const deskFor = async (call: PlainCall) => ({
  service: call.service,
  dub: dubOf(call),
  folder: await call.folder(),
  signal: call.signal,
});

/**
 * The work is passed as a function so that it begins inside the activity and not before it.
 */
const during = <T>({ service }: PlainCall, work: () => Promise<T>) => service.activity.during('export', work);

/**
 * Makes one route for a subtitle format. The ending serves as the address and, in capitals, as the
 * name in the summary: "srt" gives /dub/srt/{id} and "SRT". The text is encoded as UTF-8, matching
 * the charset in the type.
 */
const subtitles = (ending: string, type: string, write: (captions: Caption[]) => string) =>
  route(
    `GET /dub/${ending}/{id}`,
    { summary: `The lines of a dub as a ${ending.toUpperCase()} file`, guests: true },
    (call) =>
      bytes(
        Buffer.from(write(captionsOf(dubOf(call), languageIn(call), isOn(call, 'dual')))),
        `${type}; charset=utf-8`,
      ),
  );

/**
 * The zip is complete on disk before the reply is made, so a failure while packing rejects the
 * call and sends no half archive. The files named by the entries must be finished by then.
 */
async function pack(call: PlainCall, entries: readonly ZipEntry[]) {
  const path = join(await call.folder(), 'parts.zip');
  await writeZip(path, entries, call.signal);
  return file(path, 'application/zip');
}

/** The player asks without saying so: it hears the film's music wherever that can be kept. */
function soundOf(call: PlainCall) {
  const dub = dubOf(call);
  const { background, level } = backgroundIn(call);
  // Presence has to be checked apart from the value, because backgroundIn reads a missing
  // preserve_bg as a yes. If the query has it, its value decides; if not, the background is used
  // only where the facts of the dub say there is one.
  const isAsked = call.query.has('preserve_bg');
  const wish = { code: languageIn(call), background: isAsked ? background : dub.facts.hasBackground === true, level };
  return dubbedSound(call.service, dub, wish, call.signal);
}

export const exports = [
  ...['media', 'audio'].map((kind) =>
    route(`GET /dub/${kind}/{id}`, { summary: 'The film or recording as it came', guests: true }, async (call) => {
      // The kind in the address makes no difference: both paths serve the file and the type that
      // playableSource finds.
      const { path, type } = await playableSource(call.service, dubOf(call), call.signal);
      return file(path, type);
    }),
  ),

  route('GET /dub/thumb/{id}', { summary: 'A picture of the film', guests: true }, async (call) => {
    const dub = dubOf(call);
    // A recording without a picture is refused before any work on a poster begins.
    if (!dub.facts.hasPicture) throw notFound('Picture');
    return file(await poster(call.service, dub, call.signal), 'image/jpeg');
  }),

  route(
    'GET /dub/onsets/{id}',
    { summary: 'Where people begin to speak in a film, and how loud it is', guests: true },
    async (call): Promise<DubOnsets> => ({
      ...(await onsetsOf(call.service, dubOf(call), call.signal)),
      source: 'film',
    }),
  ),

  route('GET /dub/preview-video/{id}', { summary: 'The dubbed film, for the player', guests: true }, async (call) =>
    file(await previewFilm(call.service, dubOf(call), languageIn(call), call.signal), 'video/mp4'),
  ),

  jsonRoute(
    'POST /dub/sync-transcript/{id}',
    { summary: 'Keep the lines as they were edited, for the subtitles of exports', guests: true },
    { segments: list, language_code: optional(text) },
    async (call, { segments, language_code: code = ORIGINAL }) => {
      // Lines sent without a language code are kept under ORIGINAL, the same key that languageIn
      // falls back to, so a later export without lang asks for these lines.
      await keepLines(dubOf(call), code, readLines(segments));
      return {};
    },
  ),

  route('GET /dub/download/{id}', { summary: 'The film with its dubs', guests: true }, (call) =>
    during(call, async () => {
      const desk = await deskFor(call);
      // Empty parts are dropped, so "de,,fr" gives de and fr. Without the parameter the film
      // carries ORIGINAL alone.
      const tracks = (call.query.get('include_tracks') || ORIGINAL).split(',').filter(Boolean);
      // The first track in the list leads unless default_track names another: "de,fr" makes de the
      // main one.
      const main = call.query.get('default_track') || tracks[0]!;
      const to = join(desk.folder, 'film.mp4');
      const both = isOn(call, 'dual');
      // Karaoke gives way to subtitles in two languages: with dual and karaoke both true, karaoke
      // is passed as false. Without burn_subs the value is undefined, and neither option has an
      // effect.
      const captions = isOn(call, 'burn_subs') ? { both, karaoke: isOn(call, 'karaoke') && !both } : undefined;
      await makeFilm(desk, { tracks, main, ...backgroundIn(call), subtitles: captions }, to);
      return file(to, 'video/mp4');
    }),
  ),

  route('GET /dub/download-audio/{id}', { summary: 'The dubbed sound', guests: true }, async (call) =>
    file(await soundOf(call), 'audio/wav'),
  ),

  route('GET /dub/download-mp3/{id}', { summary: 'The dubbed sound as MP3', guests: true }, (call) =>
    during(call, async () => {
      const to = join(await call.folder(), 'sound.mp3');
      // Only two or three digits followed by k are taken as a rate; anything else means 192. The
      // result is then held between 64 and 320, so "256k" stays, "32k" becomes 64k and "999k"
      // becomes 320k.
      const [, rate = '192'] = /^(\d{2,3})k$/.exec(call.query.get('bitrate') ?? '') ?? [];
      await convertMedia(to, {
        inputs: [await soundOf(call)],
        output: ['-c:a', 'libmp3lame', '-b:a', `${clamp(Number(rate), 64, 320)}k`, '-f', 'mp3'],
        seconds: LONG_RUN_S,
        signal: call.signal,
      });
      return file(to, 'audio/mpeg');
    }),
  ),

  subtitles('srt', 'application/x-subrip', writeSrt),
  subtitles('vtt', 'text/vtt', writeVtt),
  subtitles('ass', 'text/x-ssa', (captions) => writeAss(captions, { karaoke: true })),

  route(
    'GET /dub/export-stems/{id}',
    { summary: "The speech and the film's own sound as files of their own", guests: true },
    (call) =>
      during(call, async () => {
        const desk = await deskFor(call);
        const track = requireTrack(desk.dub, languageIn(call));
        // Voices and background are laid with the same time object, so that both stems follow one
        // timeline and can be put together again.
        const time = timeOf(track);
        const voices = await layVoices(desk, track, time);
        const background = await layBackground(desk, time);
        // Beside the speech of a very long film there is no room for it otherwise.
        const isLong = time.at(desk.dub.facts.seconds ?? 0) * (48_000 * 4 + 24_000 * 2) > LARGEST_ZIP;
        const path = join(desk.folder, 'background.wav');
        // The estimate is 192,000 + 48,000 = 240,000 bytes for a second of the dub's own time, so
        // an hour comes to 864,000,000 bytes. Above the limit the conversion to WAV is skipped and
        // the background goes into the zip as the FLAC file it already is.
        if (!isLong)
          await convertMedia(path, {
            inputs: [background],
            output: ['-c:a', 'pcm_s16le', '-f', 'wav'],
            seconds: LONG_RUN_S,
            signal: call.signal,
          });
        return await pack(call, [
          { name: `voice-${track.code}.wav`, path: voices },
          isLong ? { name: 'background.flac', path: background } : { name: 'background.wav', path },
        ]);
      }),
  ),

  route(
    'GET /dub/export-segments/{id}',
    { summary: 'Each line of speech as a file of its own', guests: true },
    (call) =>
      during(call, async () => {
        const dub = dubOf(call);
        const track = requireTrack(dub, languageIn(call));
        // Lines without a clip are left out but still counted, so a file keeps the number of its
        // line: if the second of three lines has no clip, the files begin with 0001 and 0003.
        const clips = track.lines.flatMap(({ clip, text: said }, at) => {
          // Four digits keep the files in spoken order when sorted by name, and the number tells
          // lines with equal text apart. Only the first 40 characters of the text are used.
          const name = `${String(at + 1).padStart(4, '0')} ${said.slice(0, 40).trim()}`;
          return clip ? [{ name: `${portableFilename(name)}.wav`, path: dub.pathOf(`${CLIPS}/${clip}.wav`) }] : [];
        });
        const contents = join(await call.folder(), 'lines.srt');
        await writeFile(contents, writeSrt(readable(dub, track.lines, timeOf(track), false)));
        return await pack(call, [...clips, { name: 'lines.srt', path: contents }]);
      }),
  ),
];
