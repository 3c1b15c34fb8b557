/*
 * Dubs one film of a batch into its missing languages with nobody watching. dubFilm prepares the
 * sound and transcribes once, then takes the languages one after the other; dubInto translates,
 * speaks and mixes each. Preparing, transcribing and speaking run as jobs that follow waits for,
 * turning their error events into exceptions and passing on an abort. A finished language is noted
 * in the batch at once, so a later failure does not lose it. Progress goes out through tell as one
 * percentage for the whole film.
 */
import type { BatchProgress } from '#shared/wire/batch.ts';
import { constants } from 'node:fs';
import { copyFile, link } from 'node:fs/promises';
import type { TaskBreak, TaskFailure } from '#shared/wire/tasks.ts';
import { autoProfileId } from '#shared/utils/auto-profile-id.ts';
import { presetTags } from '#shared/utils/voice-attributes.ts';
import type { Dub } from '../dubbing/dubs.ts';
import { generate } from '../dubbing/generate.ts';
import type { Order } from '../dubbing/order.ts';
import type { DubSegment } from '#shared/wire/dub-line.ts';
import { makeFilm } from '../dubbing/make-film.ts';
import { startPreparing } from '../dubbing/prepare.ts';
import { sourceLanguageOf, startTranscribing } from '../dubbing/transcribe.ts';
import { translateFilm } from '../dubbing/translate.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import type { BegunJob } from '../state/jobs.ts';
import { say } from '../texts.ts';
import { type BatchFilm, missingLanguages } from './films.ts';
import { findLacks, tellLacks, waysNow } from './lacking-languages.ts';
import { requireVoice } from './voice.ts';

/** How far the whole job is when a step begins; the languages share the rest. */
const BEGINS = { extract: 0, transcribe: 10, languages: 20 };
/** The same within a language. */
const LANGUAGE_BEGINS = { translate: 0, generate: 0.05, mix: 0.85 };

/**
 * The id follows from the film alone, so a later run finds the dub that an earlier one opened.
 */
export const dubOfFilm = ({ id }: Pick<BatchFilm, 'id'>) => `batch-${id}`;

interface Work {
  service: Service;
  film: BatchFilm;
  signal: AbortSignal;
  tell: (progress: BatchProgress) => void;
}

/**
 * Dubs a film into those of its languages that are missing. One that fails keeps no other from being made. Whatever cut
 * this off, it finds what was done and goes on from there. Tells what its dubs lack.
 */
export async function dubFilm(work: Work): Promise<string[]> {
  const { service, film, signal, tell } = work;
  requireVoice(service, film.voice);
  const missing = missingLanguages(film);
  const dub = await openDub(service, film);
  tell({ stage: 'extract', percent: BEGINS.extract });
  await follow(startPreparing(service, dub), signal);
  tell({ stage: 'transcribe', percent: BEGINS.transcribe });
  let lines: DubSegment[] = [];
  let isRough = false;
  await follow(startTranscribing(service, dub, undefined), signal, (event) => {
    if (event.type === 'final') ({ segments: lines, rough: isRough = false } = event);
  });
  // Nobody would see what is wrong before it is spoken in other languages.
  if (isRough)
    throw new Refusal(
      422,
      say(
        'Only a rough draft of the words can be had without a model for speech recognition. Download one under Settings → Models, or open the video under Dubbing and write them',
      ),
    );
  // Lines without words are not sent to translation, but they stay in lines and count among the
  // silent ones at the end.
  const spoken = lines.filter(({ text }) => text.trim());
  const source = sourceLanguageOf(dub);
  if (spoken.length === 0 || !source)
    throw new Refusal(
      422,
      say('None of the words in this video were recognised. Open it under Dubbing, where you can import its subtitles'),
    );

  const lacks = findLacks(source, missing, await waysNow(service, signal));
  let failure: unknown;
  // The least number of lines spoken in a language. Of 10 lines, 9 with words, one language speaks
  // 9 and another 8: known ends at 8, and 2 are told as silent.
  let known = lines.length;
  for (const [at, code] of missing.entries()) {
    // Two missing languages get 40 percent each, so the second begins at 60. Half way through its
    // speech the whole stands at 60 + 40 * (0.05 + 0.4) = 78.
    const share = (100 - BEGINS.languages) / missing.length;
    const begin = BEGINS.languages + share * at;
    const report = (stage: keyof typeof LANGUAGE_BEGINS, part = 0, more: Partial<BatchProgress> = {}) =>
      tell({
        stage,
        current_lang: code,
        ...more,
        percent: Math.round(begin + share * (LANGUAGE_BEGINS[stage] + part)),
      });
    try {
      if (lacks.includes(code)) {
        // The reason is made from all lacking languages, not only this one, because only the first
        // failure is kept.
        const { error: reason, ...remedies } = tellLacks(source, lacks);
        throw new Refusal(409, reason, remedies);
      }
      known = Math.min(known, await dubInto({ ...work, dub, lines: spoken, source, code, report }));
    } catch (error) {
      // An abort must end the whole loop; taken for a failure of this language, it would let the
      // next one begin.
      signal.throwIfAborted();
      // No other language would find room either.
      if ((error as NodeJS.ErrnoException).code === 'ENOSPC') throw error;
      failure ??= error;
    }
  }
  // Thrown only after the other languages had their turn. What follows is therefore reached only
  // if none failed.
  if (failure) throw failure;
  const silent = lines.length - known;
  const { seconds = 0, fullSeconds } = dub.facts;
  return [
    ...(fullSeconds
      ? [
          say('This video is cut off after {{here}} of {{whole}}', {
            here: clock(seconds),
            whole: clock(fullSeconds),
          }),
        ]
      : []),
    ...(silent > 0 ? [say('Lines that stay silent, because their words are not known: {{silent}}', { silent })] : []),
  ];
}

/** The film in the form that everything else works on. It is made anew where it was removed meanwhile. */
async function openDub(service: Service, film: BatchFilm): Promise<Dub> {
  const id = dubOfFilm(film);
  return (
    service.dubs.find(id) ??
    (await service.dubs.create(id, { name: film.filename, source: film.film }, async (dub) => {
      // A hard link needs no second copy of the film, but both names then stand for the same file:
      // a write in place through one shows in the other. If linking fails, the copy shares blocks
      // where the file system can and is a full one elsewhere.
      const [from, to] = [service.batch.pathOf(film, film.film), dub.pathOf(film.film)];
      // Some drives know no second name for a file.
      await link(from, to).catch(() => copyFile(from, to, constants.COPYFILE_FICLONE));
    }))
  );
}

/** As "m:ss". */
const clock = (seconds: number) => `${Math.floor(seconds / 60)}:${String(Math.floor(seconds % 60)).padStart(2, '0')}`;

const isBreak = (event: { type: string }): event is TaskBreak => ['error', 'cancelled'].includes(event.type);

/** Waits for a part of the work, which fails and ends together with the whole. */
async function follow<Event extends { type: string }>(
  job: BegunJob<Event>,
  signal: AbortSignal,
  hear: (event: Event) => void = () => {},
) {
  signal.addEventListener('abort', job.cancel, { once: true });
  // A signal that was aborted earlier fires no event any more, so the listener alone would miss it
  // and the job would run on.
  if (signal.aborted) job.cancel();
  try {
    for await (const event of job.follow()) {
      if (isBreak(event)) throw event.type === 'error' ? failureOf(event) : new Error('Cancelled');
      hear(event);
    }
  } finally {
    // The signal outlives this step; without this, listeners would pile up with each job, and an
    // abort would call cancel on jobs already over.
    signal.removeEventListener('abort', job.cancel);
  }
}

/**
 * The ENOSPC code is what dubFilm looks for to stop at a full disk. Other failures become a
 * Refusal that carries the event along.
 */
function failureOf(event: TaskFailure): Error {
  const text = event.message ?? event.error;
  return event.docs_topic === 'DISK_FULL'
    ? Object.assign(new Error(text), { code: 'ENOSPC' })
    : new Refusal(500, text, event);
}

interface LanguageWork extends Work {
  dub: Dub;
  lines: readonly DubSegment[];
  source: string;
  code: string;
  report: (stage: keyof typeof LANGUAGE_BEGINS, part?: number, more?: Partial<BatchProgress>) => void;
}

/** Tells how many lines are spoken. */
async function dubInto({ service, film, signal, dub, lines, source, code, report }: LanguageWork) {
  report('translate');
  const { lines: results, gaveUp } = await service.scratch.lend((folder) =>
    translateFilm(
      { service, signal, folder: () => Promise.resolve(folder) },
      lines.map(({ id, text, start, end }) => ({ id, text, slot_seconds: end - start })),
      { source, target: code, isUnattended: true },
    ),
  );
  // Half a film would count as done, and never be made again.
  if (gaveUp) throw new Refusal(502, gaveUp);
  // Results are matched by place, so they have to come in the order of the lines. A line without
  // translated words is left out and stays silent.
  const translated = lines.flatMap((line, at) => {
    const text = results[at]?.text;
    return text?.trim() ? { ...line, text } : [];
  });
  if (translated.length === 0) {
    const lack = results.find(({ error }) => error)?.error ?? '';
    throw new Refusal(422, say('No line could be translated. {{lack}}', { lack }));
  }

  report('generate');
  const job = await generate(service, dub, orderOf(film, translated, code));
  const reach = LANGUAGE_BEGINS.mix - LANGUAGE_BEGINS.generate;
  await follow(job, signal, (event) => {
    if (event.type !== 'progress') return;
    const { current: done, total: all } = event;
    // With 3 of 12 lines done the part is 0.25 * 0.8 = 0.2, on top of the 0.05 at which speaking
    // begins.
    report('generate', (done / all) * reach, { current_segment: done + 1, total_segments: all });
  });

  report('mix');
  const name = `${code}.mp4`;
  // Only a definite true counts; while it is not known whether there is a background, the film is
  // mixed without one.
  const background = film.preserve_bg && dub.facts.hasBackground === true;
  await service.scratch.lend((folder) =>
    makeFilm(
      { service, dub, folder, signal },
      { tracks: [code], main: code, background, level: 1, isExport: true },
      service.batch.pathOf(film, name),
    ),
  );
  // Read afresh from the batch: film was handed in before the loop and need not hold the languages
  // finished since, which the write below would then drop.
  const outputs = service.batch.require(film.id).outputs;
  await service.batch.note(film.id, { outputs: { ...outputs, [code]: name }, breakdowns: 0 });
  return translated.length;
}

/** Without a choice everybody keeps their own voice. */
function orderOf({ voice }: BatchFilm, lines: readonly DubSegment[], code: string): Order {
  const tags = presetTags(voice);
  // A preset voice has tags, which go into instruct while the profile stays empty. Another chosen
  // voice speaks all lines. Without a choice the speaker's own profile is taken, and a line with
  // no known speaker gets an empty one.
  const voiceOf = ({ speaker_id: speaker }: DubSegment) =>
    voice ? (tags ? '' : voice) : speaker ? autoProfileId(speaker) : '';
  return {
    lines: lines.map((line) => ({ ...line, profile_id: voiceOf(line) })),
    only: null,
    language: code,
    code,
    speed: 1,
    instruct: tags?.join(', ') ?? '',
    timing: 'strict_slot',
    fit: {},
    match: 'per_line',
    guidance: 2,
  };
}
