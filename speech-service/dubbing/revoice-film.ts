import { join } from 'node:path';
import { convertMedia, examineMedia, type Track } from '../media/media.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { TURN_PAUSE_S } from '../hearing/detector.ts';
import { cloneVoice } from '../studio/clone-voice.ts';
import { SoundFile } from '../sound/sound-file.ts';
import type { Voice } from '../speech/voice.ts';
import { extractSound, joinSides, SOUND_RATE, TO_TWO_SIDES, writeBackground } from './film-sound.ts';
import { EVEN_SIZE, H264 } from './make-film.ts';

/** What players show as it is. */
const SHOWN: readonly string[] = ['h264', 'vp9', 'av1'];
const FORMAT = '-c:a aac -b:a 192k -map_metadata -1 -movflags +faststart -f mp4'.split(' ');
const LONG_RUN_S = 1800;

/** Why a film came out otherwise than it should. */
type Note = 'no_separation' | 'audio_only';

export interface Film {
  path: string;
  seconds: number;
  tracks: readonly Track[];
}

/** The film that a file is, if it has a picture. */
export async function findFilm(path: string, signal: AbortSignal): Promise<Film | undefined> {
  if (await SoundFile.open(path, () => true)) return undefined;
  const { seconds, tracks } = await examineMedia(path, signal);
  return tracks.some(({ kind }) => kind === 'video') ? { path, seconds, tracks } : undefined;
}

interface Places {
  /** For what is needed on the way. */
  folder: string;
  sound: string;
  film: string;
}

/** Gives whoever speaks in a film another voice; picture, music and noises stay. Tells how long its sound is. */
export async function revoiceFilm(
  service: Service,
  film: Film,
  voice: Voice,
  { folder, sound, film: to }: Places,
  signal: AbortSignal,
): Promise<{ seconds: number; notes: Note[] }> {
  const { workshop } = service;
  const { channels = 1, begins = 0 } = film.tracks.find(({ kind }) => kind === 'audio') ?? {};
  const isStereo = channels > 1;
  const extract = async (part: 'middle' | 'sides') => {
    const path = join(folder, `${part}.wav`);
    await extractSound(film.path, { part, isStereo, begins, seconds: film.seconds }, path, { signal });
    return path;
  };
  const middle = await extract('middle');
  const seconds = (await SoundFile.open(middle, (wav) => wav.seconds)) ?? 0;
  // Refuses what nobody speaks in.
  await cloneVoice(service, { path: middle, signal });
  const speech = (await workshop.run('findPauses', { path: middle, pause: TURN_PAUSE_S }, signal)) ?? [];
  const notes: Note[] = [];

  const background = join(folder, 'background.wav');
  const bed = join(folder, 'background.flac');
  try {
    await writeBackground(service, { path: middle, speech, seconds }, background, { signal });
    await joinSides(background, isStereo ? await extract('sides') : undefined, bed, signal);
  } catch (error) {
    passOn(error, signal);
    notes.push('no_separation');
  }
  const isApart = notes.length === 0;
  const spoken = join(folder, 'spoken.wav');
  await workshop.run(
    'reshape',
    { from: middle, to: spoken, voice, background: isApart ? background : undefined },
    signal,
  );
  const together = [
    `[0:a]aresample=${SOUND_RATE},pan=stereo|c0=c0|c1=c0[v]`,
    `[1:a]${TO_TWO_SIDES}[b]`,
    '[v][b]amix=inputs=2:duration=longest:normalize=0,alimiter=limit=0.97:level=0:latency=1[a]',
  ].join(';');
  await convertMedia(sound, {
    inputs: isApart ? [spoken, bed] : [spoken],
    output: [...(isApart ? ['-filter_complex', together, '-map', '[a]'] : []), '-c:a', 'pcm_s16le', '-f', 'wav'],
    signal,
  });
  try {
    await showWith(film, sound, to, signal);
  } catch (error) {
    passOn(error, signal);
    notes.push('audio_only');
  }
  return { seconds, notes };
}

/** Puts a new sound below the picture, which is made anew only where players don't know it. */
function showWith({ path, tracks }: Film, sound: string, to: string, signal: AbortSignal) {
  const { codec = '' } = tracks.find(({ kind }) => kind === 'video') ?? {};
  const picture = SHOWN.includes(codec) ? ['-c:v', 'copy'] : ['-vf', EVEN_SIZE, ...H264];
  return convertMedia(to, {
    inputs: [path, sound],
    output: ['-map', '0:v:0', ...picture, '-map', '1:a:0', ...FORMAT],
    seconds: LONG_RUN_S,
    signal,
  });
}

/** Only what lies in the film itself is made the best of. */
function passOn(error: unknown, signal: AbortSignal) {
  signal.throwIfAborted();
  if (!(error instanceof Refusal)) throw error;
}
