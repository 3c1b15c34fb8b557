import { existsSync } from 'node:fs';
import { readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { replaceWhole } from '#node/files/replace-whole.ts';
import { clamp } from '#shared/utils/clamp.ts';
import { toThousandths } from '#shared/utils/to-thousandths.ts';
import { convertMedia, inTime } from '../media/media.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { OUTPUT_RATE } from '../sound/rates.ts';
import { isWholeSound } from '../sound/whole-sound.ts';
import { digest } from '../state/digest.ts';
import { say } from '../texts.ts';
import { CLIPS, DERIVED, type Dub, type DubFacts } from './dubs.ts';
import { LONG_RUN_S, SOUND_RATE, TO_TWO_SIDES } from './film-sound.ts';
import type { StretchedTime } from './stretched-time.ts';
import type { Track } from './track.ts';
import { wholeBackground } from './whole-background.ts';

/** Work on the sound of a dub: whose film, where there is room for drafts, and who waits. */
export interface Desk {
  service: Service;
  dub: Dub;
  folder: string;
  signal: AbortSignal;
}

export interface Mix {
  track: Track;
  /** Whether the film's own music and noise stay, and how loud. */
  background: boolean;
  level: number;
  /** That of the picture it goes with. */
  time: StretchedTime;
}

/** How loud every clip is, in decibels, and how far it may go from there. */
const CLIPS_DB = -16;
const MOST_DB = { quieter: -10, louder: 2 };

/** Speech takes the place of the film's own, so it is as loud beside the music. */
const gainFor = ({ loudness = CLIPS_DB }: DubFacts) =>
  10 ** (clamp(loudness - CLIPS_DB, MOST_DB.quieter, MOST_DB.louder) / 20);

/** The speech of a track alone, as long as the film. It is kept, since every export begins with it. */
export async function layVoices({ service, dub, signal }: Desk, track: Track, time: StretchedTime): Promise<string> {
  const usual = gainFor(dub.facts);
  const clips = track.lines.flatMap(({ clip, words, start, gain, volume = 1 }) =>
    clip && words
      ? {
          path: dub.pathOf(`${CLIPS}/${clip}.wav`),
          at: toThousandths(time.at(start) - words.start),
          seconds: words.end + 1,
          gain: gain * volume * usual,
        }
      : [],
  );
  const seconds = toThousandths(time.at(dub.facts.seconds ?? 0));
  const kind = `voices-${track.code}${DERIVED}`;
  const name = `${kind}${digest([clips.map(({ path, ...clip }) => [path.split('/').at(-1), clip]), seconds])}.wav`;
  const to = dub.pathOf(name);
  if (dub.has(name) && (await isWholeSound(to))) return to;
  return await dub.shared.run(name, signal, async (stop) => {
    for (const { path } of clips)
      if (!existsSync(path) || !(await isWholeSound(path)))
        throw new Refusal(409, say('Speech of this dub is damaged on the disk. Generate the dub again'));
    const plan = { clips, seconds, sampleRate: OUTPUT_RATE };
    await replaceWhole(to, (draft) => service.workshop.run('layTrack', { ...plan, to: draft }, stop));
    // Those of an earlier track, or for another picture, would fill the disk.
    for (const old of await readdir(dub.folder))
      if (old.startsWith(kind) && old !== name) await rm(dub.pathOf(old), { force: true });
    return to;
  });
}

/** What sounds behind the speech, as long as the picture lasts. */
export async function layBackground(desk: Desk, time: StretchedTime): Promise<string> {
  const background = await wholeBackground(desk.service, desk.dub, desk.signal);
  return time.isPlain ? background : await slowSound(desk, background, time);
}

/** The sound of a file in another time, made once in a folder. It `begins` so many seconds after the picture. */
export async function slowSound(
  { service, dub, folder, signal }: Desk,
  source: string,
  time: StretchedTime,
  begins = 0,
): Promise<string> {
  const sides = ['c0', 'c1'];
  const name = digest([source, time.slowed]);
  const split = (side: string) => `${inTime(begins)},${TO_TWO_SIDES},pan=mono|c0=${side}`;
  const pathOf = (part: string) => join(folder, `${name}-${part}.wav`);
  const both = pathOf('both');
  if (existsSync(both)) return both;
  for (const side of sides)
    await convertMedia(pathOf(side), {
      inputs: [source],
      output: ['-map', '0:a:0', '-vn', '-af', split(side), '-ar', String(SOUND_RATE), '-f', 'wav'],
      seconds: LONG_RUN_S,
      signal,
    });
  const from = sides.map(pathOf);
  const to = sides.map((side) => pathOf(`slow-${side}`));
  await service.workshop.run('slowDown', { from, to, parts: time.parts(dub.facts.seconds ?? 0) }, signal);
  await convertMedia(both, {
    inputs: to,
    output: ['-filter_complex', '[0:a][1:a]amerge=inputs=2,pan=stereo|c0=c0|c1=c1[a]', '-map', '[a]', '-f', 'wav'],
    seconds: LONG_RUN_S,
    signal,
  });
  await Promise.all([...from, ...to].map((path) => rm(path, { force: true })));
  return both;
}

/** Writes the whole sound of a dubbed film; `format` is what ffmpeg is told about the file. */
export async function mixTrack(desk: Desk, mix: Mix, to: string, format: readonly string[]) {
  const { track, time, background, level } = mix;
  const voices = await layVoices(desk, track, time);
  const bed = background ? [await layBackground(desk, time)] : [];
  const together = [
    `[0:a]aresample=${SOUND_RATE},pan=stereo|c0=c0|c1=c0[v]`,
    `[1:a]aresample=${SOUND_RATE},${TO_TWO_SIDES},volume=${level}[b]`,
    '[v][b]amix=inputs=2:duration=first:normalize=0,alimiter=limit=0.97:level=0:latency=1[a]',
  ].join(';');
  await convertMedia(to, {
    inputs: [voices, ...bed],
    output: [...(background ? ['-filter_complex', together, '-map', '[a]'] : ['-map', '0:a']), ...format],
    seconds: LONG_RUN_S,
    signal: desk.signal,
  });
}
