/*
 * Gives out what a dub consists of: film, sound, subtitles, separate stems and single clips. Each
 * handler gets its dub through dubOf, and the larger exports write into the folder of the call
 * before the file is sent. An empty or missing lang means the original throughout. The film, MP3,
 * stems and clips run inside during, which reports them to the service as an export while they
 * last.
 */
import { join } from 'node:path';
import { writeFile } from 'node:fs/promises';
import { LARGEST_ZIP, writeZip, type ZipEntry } from '#node/zip/write-zip.ts';
import * as routes from '#shared/wire/routes/dub/exports.ts';
import { clamp } from '#shared/utils/clamp.ts';
import { portableFilename } from '#shared/utils/portable-filename.ts';
import { captionsOf, keepLines, ORIGINAL, readable } from '../../dubbing/captions.ts';
import { CLIPS } from '../../dubbing/dubs.ts';
import { readLines } from '../../dubbing/line.ts';
import { makeFilm } from '../../dubbing/make-film.ts';
import { layBackground, layVoices } from '../../dubbing/mix.ts';
import { LONG_RUN_S } from '../../dubbing/film-sound.ts';
import { onsetsOf } from '../../dubbing/onsets.ts';
import { dubbedSound, playableSource, poster, previewFilm } from '../../dubbing/previews.ts';
import { requireTrack, timeOf } from '../../dubbing/track.ts';
import { type Caption, writeAss, writeSrt, writeVtt } from '../../dubbing/write-subtitles.ts';
import { bytes, file } from '../../http/reply.ts';
import type { Call } from '../../http/route.ts';
import { serve } from '../../http/serve.ts';
import { convertMedia } from '../../media/media.ts';
import { notFound } from '../../refusal.ts';
import { say } from '../../texts.ts';
import { dubOf } from './dub-of.ts';

type DubCall<Query = object> = Omit<Call, 'params'> & { params: { id: string }; query: Query };

interface Background {
  preserve_bg?: boolean;
  bed_level?: number;
}

/**
 * Without a level the background keeps 1. A level of 9 is lowered to 4, and one of -1 raised to 0.
 */
const levelOf = ({ bed_level: level = 1 }: Background) => clamp(level, 0, 4);

/**
 * Gathers what the film and the mixing functions share: one dub, one folder for their files and
 * the signal that ends the work.
 */
const deskFor = async (call: DubCall) => ({
  service: call.service,
  dub: dubOf(call),
  folder: await call.folder(),
  signal: call.signal,
});

/**
 * Wraps the whole work, so the activity lasts until the promise has settled.
 */
const during = <T>({ service }: DubCall, work: () => Promise<T>) => service.activity.during('export', work);

/**
 * Takes the type and the writer first and returns the handler, so the three subtitle formats
 * differ in nothing else.
 */
const subtitles =
  (type: string, write: (captions: Caption[]) => string) => (call: DubCall<{ lang?: string; dual?: boolean }>) => {
    const { lang, dual = false } = call.query;
    const text = write(captionsOf(dubOf(call), lang || ORIGINAL, dual));
    return bytes(Buffer.from(text), `${type}; charset=utf-8`);
  };

/**
 * The entries name files on disk, which must be complete before this is called.
 */
async function pack(call: DubCall, entries: readonly ZipEntry[]) {
  const path = join(await call.folder(), 'parts.zip');
  await writeZip(path, entries, call.signal);
  return file(path, 'application/zip');
}

/** The player asks without saying so: it hears the film's music wherever that can be kept. */
function soundOf(call: DubCall<Background & { lang?: string }>) {
  const dub = dubOf(call);
  // An explicit preserve_bg wins. Without one, the background is used only if it is known to
  // exist: an undecided hasBackground counts as no.
  const { lang, preserve_bg: background = dub.facts.hasBackground === true } = call.query;
  return dubbedSound(
    call.service,
    dub,
    { code: lang || ORIGINAL, background, level: levelOf(call.query) },
    call.signal,
  );
}

const source = async (call: DubCall) => {
  const { path, type } = await playableSource(call.service, dubOf(call), call.signal);
  return file(path, type);
};

export const exports = serve(routes, {
  media: source,
  audio: source,

  poster: async (call) => {
    const dub = dubOf(call);
    if (!dub.facts.hasPicture) throw notFound(say('Picture not found'));
    return file(await poster(call.service, dub, call.signal), 'image/jpeg');
  },

  // The source is set last, so it stays "film" even if the onsets bring a field of that name.
  onsets: async (call) => ({ ...(await onsetsOf(call.service, dubOf(call), call.signal)), source: 'film' }),

  preview: async (call) =>
    file(await previewFilm(call.service, dubOf(call), call.query.lang || ORIGINAL, call.signal), 'video/mp4'),

  keepLines: async (call, { segments, language_code: code = ORIGINAL }) => {
    await keepLines(dubOf(call), code, readLines(segments));
    return {};
  },

  film: (call) =>
    during(call, async () => {
      const desk = await deskFor(call);
      // Unlike for the sound alone, the background is wanted here unless the request says no.
      const { include_tracks, default_track, preserve_bg: background = true, burn_subs, karaoke, dual } = call.query;
      // "de,,fr" gives two tracks. The first becomes the main one when no default_track is named.
      const tracks = (include_tracks || ORIGINAL).split(',').filter(Boolean);
      const to = join(desk.folder, 'film.mp4');
      const both = dual === true;
      // Two languages at once rule out karaoke: with dual and karaoke both set, only dual takes
      // effect. Without burn_subs neither matters.
      const captions = burn_subs ? { both, karaoke: karaoke === true && !both } : undefined;
      const sound = { background, level: levelOf(call.query) };
      await makeFilm(
        desk,
        { tracks, main: default_track || tracks[0]!, ...sound, subtitles: captions, isExport: true },
        to,
      );
      return file(to, 'video/mp4');
    }),

  sound: async (call) => file(await soundOf(call), 'audio/wav'),

  mp3: (call) =>
    during(call, async () => {
      const to = join(await call.folder(), 'sound.mp3');
      // "128k" gives 128, while a missing rate or "128" without the k falls back to 192. The clamp
      // below then turns "32k" into 64 and "999k" into 320.
      const [, rate = '192'] = /^(\d{2,3})k$/.exec(call.query.bitrate ?? '') ?? [];
      await convertMedia(to, {
        inputs: [await soundOf(call)],
        output: ['-c:a', 'libmp3lame', '-b:a', `${clamp(Number(rate), 64, 320)}k`, '-f', 'mp3'],
        seconds: LONG_RUN_S,
        signal: call.signal,
      });
      return file(to, 'audio/mpeg');
    }),

  srt: subtitles('application/x-subrip', writeSrt),
  vtt: subtitles('text/vtt', writeVtt),
  ass: subtitles('text/x-ssa', (captions) => writeAss(captions, { karaoke: true })),

  stems: (call) =>
    during(call, async () => {
      const desk = await deskFor(call);
      const track = requireTrack(desk.dub, call.query.lang || ORIGINAL);
      // Voices and background are laid with this same time, which keeps the two files in step.
      const time = timeOf(track);
      const voices = await layVoices(desk, track, time);
      const background = await layBackground(desk, time);
      // Beside the speech of a very long film there is no room for it otherwise.
      const isLong = time.at(desk.dub.facts.seconds ?? 0) * (48_000 * 4 + 24_000 * 2) > LARGEST_ZIP;
      const path = join(desk.folder, 'background.wav');
      // The estimate counts 240,000 bytes for each second, so an hour comes to 864,000,000. Where
      // the total passes LARGEST_ZIP, this step is left out and the background is packed as the
      // FLAC file it already is.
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

  clips: (call) =>
    during(call, async () => {
      const dub = dubOf(call);
      const track = requireTrack(dub, call.query.lang || ORIGINAL);
      const clips = track.lines.flatMap(({ clip, text: said }, at) => {
        // Four digits keep the files in the order of the lines when sorted by name. The start of
        // the text, at most 40 characters, tells them apart for a reader.
        const name = `${String(at + 1).padStart(4, '0')} ${said.slice(0, 40).trim()}`;
        return clip ? [{ name: `${portableFilename(name)}.wav`, path: dub.pathOf(`${CLIPS}/${clip}.wav`) }] : [];
      });
      const contents = join(await call.folder(), 'lines.srt');
      // Written from all lines of the track, not only from those that have a clip.
      await writeFile(contents, writeSrt(readable(dub, track.lines, timeOf(track), false, track.lines)));
      return await pack(call, [...clips, { name: 'lines.srt', path: contents }]);
    }),
});
