import { rm } from 'node:fs/promises';
import * as v from 'valibot';
import type { PreparationEvent } from '#shared/wire/dub-events.ts';
import { examineMedia, lastSeconds, type MediaFacts, noSound } from '../media/media.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { TURN_PAUSE_S } from '../hearing/detector.ts';
import { middleOf } from '../hearing/measure-speech.ts';
import { unreadable } from '../sound/readable-sound.ts';
import { SoundFile } from '../sound/sound-file.ts';
import type { BegunJob, Job } from '../state/jobs.ts';
import { say } from '../texts.ts';
import { keepOwnCaptions } from './captions.ts';
import type { Dub } from './dubs.ts';
import { fetchFilm } from './fetch-film.ts';
import { extractSound, joinSides, LONG_RUN_S, LONGEST_H, writeBackground } from './film-sound.ts';

/** What the middle of the film's sound holds, where people speak, and what its two sides hold beyond it. */
export const SOUND = 'sound.wav';
const SIDES = 'sides.wav';
/** The film's sound without its speech. */
export const BED = 'background.flac';
const BED_MIDDLE = 'background.wav';
export const SPEECH = { name: 'speech.json', form: v.array(v.object({ start: v.number(), end: v.number() })) };

/** So many stretches from all over the film tell how loud people speak: the longest may all be one person's. */
const MEASURED = 100;

const taskOf = ({ id }: Dub) => `prepare-${id}`;

/** Makes a film ready; what is there already is not made again, so that this goes on where it was cut off. */
export function startPreparing(service: Service, dub: Dub): BegunJob<PreparationEvent> {
  const last = service.jobs.find<PreparationEvent>(taskOf(dub));
  if (last?.ended === false) return last;
  const job = service.jobs.start<PreparationEvent>('dub', (own) => prepareOrRemove(service, dub, own), taskOf(dub));
  dub.work.add(job);
  return job;
}

/** Whoever tries again brings the film anew: one that could not be prepared would only fill the disk. */
async function prepareOrRemove(service: Service, dub: Dub, job: Job<PreparationEvent>): Promise<PreparationEvent> {
  try {
    return await prepare(service, dub, job);
  } catch (error) {
    // The end of the system also ends the programs at work, and the film is gone on with afterwards.
    const isReady = dub.facts.hasBackground !== undefined;
    if (!isReady && !service.ending)
      await service.dubs
        .remove(dub)
        .catch((failure: Error) => service.journal.write(`The film of ${dub.id} stays: ${failure.message}`));
    throw error;
  }
}

export const preparedBy = (task: string) => /^prepare-(.+)$/.exec(task)?.[1];

async function prepare(service: Service, dub: Dub, job: Job<PreparationEvent>): Promise<PreparationEvent> {
  const { signal, tell, progress } = job;
  const cached = dub.facts.hasBackground !== undefined;
  if (!dub.facts.source) await fetchFilm(service, dub, job);
  if (!cached) {
    const seconds = await extract(dub, signal, (percent) => progress({ type: 'extract', percent }));
    tell({ type: 'extract_done', duration: seconds });
    const hasBackground = await separate(service, dub, signal, (percent) => progress({ type: 'demucs', percent }));
    await dub.note({ hasBackground });
    // It is no failure of this film when others can't be removed.
    await service.dubs
      .tidy(() => service.projects.films())
      .catch((error: Error) => service.journal.write(`Old films stay: ${error.message}`));
  }
  const { hasBackground, seconds, fullSeconds, captions } = dub.facts;
  tell({ type: cached ? 'cached' : 'demucs_done', has_bg: hasBackground, duration: seconds });
  return {
    type: 'ready',
    duration: seconds,
    youtube_subs: captions && [captions.language],
    full_duration: fullSeconds,
  };
}

async function extract(dub: Dub, signal: AbortSignal, tell: (percent: number) => void) {
  const film = await examineMedia(dub.source, signal);
  const { seconds: told, format, tracks, lyrics = '' } = film;
  await keepOwnCaptions(dub, lyrics);
  await extractParts(dub, film, signal, tell);
  const heard = await soundSeconds(dub);
  if (heard === 0) throw unreadable();
  const hasPicture = tracks.some(({ kind }) => kind === 'video');
  // A picture may go on in silence.
  const seconds =
    hasPicture && told > heard ? Math.max(heard, await lastSeconds(dub.source, 'picture', signal)) : heard;
  if (seconds > LONG_RUN_S)
    throw new Refusal(413, say('This video is longer than {{most}} hours. Cut it into parts', { most: LONGEST_H }));
  await dub.note({ seconds, hasPicture, fullSeconds: isCutOff(seconds, told, format) ? told : undefined });
  return seconds;
}

/** Takes those parts of its sound out of the film that aren't there yet. */
async function extractParts(
  dub: Dub,
  { seconds: told, tracks }: MediaFacts,
  signal: AbortSignal,
  tell: (percent: number) => void,
) {
  const sound = tracks.find(({ kind }) => kind === 'audio');
  if (!sound) throw noSound();
  const { channels = 1, begins } = sound;
  const isStereo = channels > 1;
  const parts = (
    [
      [SOUND, 'middle'],
      [SIDES, 'sides'],
    ] as const
  ).slice(0, isStereo ? 2 : 1);
  for (const [i, [name, part]] of parts.entries())
    if (!dub.has(name))
      await extractSound(dub.source, { part, isStereo, begins, seconds: told }, dub.pathOf(name), {
        signal,
        tell: (share) => tell(Math.min(99, ((i + share) / parts.length) * 100)),
      });
}

/** Of recordings without an index the length is a guess. */
const GUESSED = ['mp3', 'aac', 'ac3', 'eac3', 'dts', 'amr'];

/** Whether a file ends well before it says. Tracks rarely end at the same moment. */
const isCutOff = (seconds: number, told: number, format: string) =>
  !GUESSED.includes(format) && told - seconds > Math.max(1.5, told * 0.01);

const soundSeconds = async (dub: Dub) => (await SoundFile.open(dub.pathOf(SOUND), (wav) => wav.seconds)) ?? 0;

/** Tells speech from pauses, then makes the sound that will lie beneath the dub; tells whether that worked. */
async function separate(service: Service, dub: Dub, signal: AbortSignal, tell: (percent: number) => void) {
  const path = dub.pathOf(SOUND);
  const speech =
    dub.read(SPEECH) ?? (await service.workshop.run('findPauses', { path, pause: TURN_PAUSE_S }, signal)) ?? [];
  await dub.write(SPEECH, speech);
  // An odd number meets both of two people who take turns.
  const every = Math.ceil(speech.length / MEASURED) | 1;
  const stretches = speech.filter((_, i) => i % every === 0);
  const heard = (await service.workshop.run('measureSpeech', { path, stretches }, signal)) ?? [];
  if (heard.length > 0) await dub.note({ loudness: Math.round(middleOf(heard).decibels) });
  const seconds = await soundSeconds(dub);
  const middle = dub.pathOf(BED_MIDDLE);
  try {
    await writeBackground(service, { path, speech, seconds }, middle, { signal, tell: (share) => tell(share * 95) });
    await joinSides(middle, dub.has(SIDES) ? dub.pathOf(SIDES) : undefined, dub.pathOf(BED), signal);
    return true;
  } catch (error) {
    signal.throwIfAborted();
    if ((error as NodeJS.ErrnoException).code === 'ENOSPC') throw error;
    service.journal.write(`The background of ${dub.id} could not be kept apart: ${String(error)}`);
    return false;
  } finally {
    await Promise.all([BED_MIDDLE, SIDES].map((name) => rm(dub.pathOf(name), { force: true })));
  }
}

/** Makes the film's background once more. `seconds`: how long it was. The film stays, whatever comes of it. */
export async function separateAgain(service: Service, dub: Dub, seconds: number, signal: AbortSignal) {
  const film = await examineMedia(dub.source, signal);
  // What has cut off the one may have cut off the other.
  if (dub.has(SOUND) && (await soundSeconds(dub)) < seconds - 0.1) await rm(dub.pathOf(SOUND));
  await extractParts(dub, film, signal, () => {});
  return await separate(service, dub, signal, () => {});
}
