/*
 * Builds a short demo film on first request and hands out its path from then on. Each turn of the
 * scene is spoken into a clip, the clips are laid into three sound tracks, and FFmpeg draws two of
 * these as waves and uses the third as the soundtrack. The captions travel inside the film as
 * metadata.
 */
import { existsSync } from 'node:fs';
import { convertMedia } from '../media/media.ts';
import type { Service } from '../service.ts';
import { OUTPUT_RATE } from '../sound/rates.ts';
import {
  type DemoFilm,
  GUEST,
  demoLinePath,
  NEIGHBOUR,
  demoFilmPath,
  SCENE_SECONDS,
  TURNS,
} from '../studio/demo-scene.ts';
import { PREVIEW_STEPS, speakInAdvance } from '../studio/studio.ts';
import { ownCaptions } from './captions.ts';
import { H264 } from './make-film.ts';
import { SharedWork } from './shared-work.ts';

/** Two waves, as on a timeline, and a line that tells where the scene is. Below them players have their buttons. */
const SCENE = [
  ...[GUEST, NEIGHBOUR].map(
    ({ color }, i) => `[${i}:a]showwavespic=s=592x120:colors=${color}:scale=sqrt:draw=full,setpts=0[wave${i}]`,
  ),
  'color=0x10131a:s=640x360:r=25[ground]',
  'color=white:s=2x248:r=25[now]',
  '[ground][wave0]overlay=24:20[one]',
  '[one][wave1]overlay=24:140[both]',
  `[both][now]overlay=x='24+592*t/${SCENE_SECONDS}':y=16,trim=duration=${SCENE_SECONDS},format=yuv420p[picture]`,
].join(';');

const making = new SharedWork();

/** Makes the film when it is first asked for, and gives its path. */
export async function demoFilm(service: Service, film: DemoFilm, signal: AbortSignal): Promise<string> {
  const to = demoFilmPath(service, `${film.code}-captioned.mp4`);
  // Only the file's existence counts: after a change to the scene or its lines, the old film is
  // still served while it lies under this name.
  if (!existsSync(to)) await making.run(to, signal, (shared) => makeDemoFilm(service, film, to, shared));
  return to;
}

async function makeDemoFilm(service: Service, film: DemoFilm, to: string, signal: AbortSignal) {
  // Turns and `film.lines` are matched by position. All clips must exist before the tracks below
  // are laid from them.
  for (const [line, { who, seconds }] of TURNS.entries())
    await speakInAdvance(
      service,
      { text: film.lines[line]!, language: film.language, voice: who.voice, seconds, craft: { steps: PREVIEW_STEPS } },
      demoLinePath(service, film, line),
      signal,
    );
  await service.scratch.lend(async (folder) => {
    // Each of the two for the picture, and both for the ear.
    const groups = [[GUEST], [NEIGHBOUR], [GUEST, NEIGHBOUR]];
    // Their order is FFmpeg's input order: `SCENE` draws inputs 0 and 1, and `2:a` is what is
    // heard.
    const sounds = groups.map((_, i) => `${folder}/${i}.wav`);
    for (const [i, to] of sounds.entries()) {
      const clips = TURNS.flatMap(({ who, at, seconds }, line) =>
        groups[i]!.includes(who) ? [{ path: demoLinePath(service, film, line), at, seconds, gain: 1 }] : [],
      );
      await service.workshop.run('layTrack', { clips, seconds: SCENE_SECONDS, sampleRate: OUTPUT_RATE, to }, signal);
    }
    const output = ['-filter_complex', SCENE, '-map', '[picture]', '-map', '2:a', ...H264];
    const lines = TURNS.map(({ at, seconds }, line) => ({ start: at, end: at + seconds, text: film.lines[line]! }));
    // `keepOwnCaptions` finds the language again in this text, provided the code is 2 to 12
    // lowercase letters or hyphens.
    const words = ['-metadata', `lyrics=${ownCaptions(film.code, lines)}`];
    const format = [...words, '-c:a', 'aac', '-b:a', '160k', '-movflags', '+faststart', '-f', 'mp4'];
    await convertMedia(to, { inputs: sounds, output: [...output, ...format], signal });
  });
}
