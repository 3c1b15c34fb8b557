/*
 * Has lines spoken, fitted and checked. For a whole dub, the request is turned into an Order with
 * defaults and limits, generate starts a job, and the answer carries just its id while the work
 * goes on. A preview takes a shorter way: it casts one line, speaks it into the folder of the call
 * and returns the sound itself. Fitting rewrites lines through a language model, and the quality
 * check listens to a dub that has already been spoken.
 */
import type { DubIntake, FitOptions, FittedLines } from '#shared/wire/dubbing.ts';
import { join } from 'node:path';
import { TIMINGS } from '../../dubbing/fit-line.ts';
import { fitWords, type Misfit } from '../../dubbing/fit-words.ts';
import { generate, type Order, speakInto } from '../../dubbing/generate.ts';
import { readLines } from '../../dubbing/line.ts';
import { castLines } from '../../dubbing/line-voices.ts';
import { verify } from '../../dubbing/verify.ts';
import { requireCode } from '../../dubbing/track.ts';
import { integer, list, number, oneOf, optional, record, text } from '../../http/fields.ts';
import { file } from '../../http/reply.ts';
import { jsonRoute, route } from '../../http/route.ts';
import { Refusal } from '../../refusal.ts';
import { languageOf } from '../../speech/languages.ts';
import { speak } from '../../studio/studio.ts';
import { clamp } from '../../speech/voice.ts';
import { isRecord } from '#shared/utils/parse-record.ts';
import { dubOf } from './intake.ts';

/** People choose a language by its name; some names are known here by their code only. */
const spokenBy = (name: string, code: string) => (languageOf(name, '') ? name : code);

/**
 * Keeps just the options whose value is a number or a boolean and drops the others without a
 * refusal: { a: 0.5, b: "x", c: true } becomes { a: 0.5, c: true }. Missing options give an empty
 * object.
 */
const fitOf = (options: Record<string, unknown> = {}): FitOptions =>
  Object.fromEntries(Object.entries(options).filter(([, value]) => ['number', 'boolean'].includes(typeof value)));

/**
 * The list field does not tell what its items are, so this checks them one by one and lets
 * TypeScript treat them as Misfit afterwards.
 */
const isMisfit = (value: unknown): value is Misfit =>
  isRecord(value) &&
  ['id', 'text'].every((name) => typeof value[name] === 'string') &&
  ['slot_seconds', 'measured_seconds'].every((name) => typeof value[name] === 'number');

export const speech = [
  jsonRoute(
    'POST /dub/agent-fit',
    { summary: 'Have a language model rewrite lines that do not fit their time', guests: true },
    { segments: list, target_lang: text, translation_instructions: optional(text) },
    async (
      { service, signal },
      { segments, target_lang: language, translation_instructions: instructions },
    ): Promise<FittedLines> => {
      // One malformed line refuses the whole request, before the language model is asked for
      // anything.
      if (!segments.every(isMisfit)) throw new Refusal(422, 'Each line needs an id, a text and both of its times');
      return { segments: await fitWords(service, segments, { language, instructions }, signal) };
    },
  ),

  route('POST /dub/qc/{id}', { summary: 'Listen to a dub again and compare it with its text', guests: true }, (call) =>
    call.service.activity.during('transcribe', () =>
      verify(call.service, dubOf(call), call.query.get('lang') ?? '', call.signal),
    ),
  ),

  jsonRoute(
    'POST /dub/generate/{id}',
    { summary: 'Speak the lines of a dub', guests: true },
    {
      segments: list,
      segment_ids: optional(list),
      regen_only: optional(list),
      language: text,
      language_code: text,
      num_step: optional(integer),
      guidance_scale: optional(number),
      speed: optional(number),
      instruct: optional(text),
      timing_strategy: optional(oneOf(...TIMINGS)),
      fit_options: optional(record),
      voice_match: optional(oneOf('per_line', 'consistent')),
    },
    async (call, wish): Promise<Pick<DubIntake, 'task_id'>> => {
      // The code is checked first, so a bad one stops the request before lines are read or a job
      // begins.
      requireCode(wish.language_code);
      // A missing regen_only becomes null, while an empty list stays an empty list, so the two
      // remain distinct for generate. Ids are turned into strings, so 7 and "7" name the same
      // line. Speed is held between 0.25 and 4 and guidance between 0 and 6, and a missing
      // num_step stays undefined instead of getting a default here.
      const order: Order = {
        lines: readLines(wish.segments, wish.segment_ids),
        only: wish.regen_only?.map(String) ?? null,
        language: spokenBy(wish.language, wish.language_code),
        code: wish.language_code,
        speed: clamp(wish.speed ?? 1, 0.25, 4),
        instruct: wish.instruct ?? '',
        timing: wish.timing_strategy ?? 'strict_slot',
        fit: fitOf(wish.fit_options),
        match: wish.voice_match ?? 'per_line',
        steps: wish.num_step && clamp(wish.num_step, 1, 128),
        guidance: clamp(wish.guidance_scale ?? 2, 0, 6),
      };
      const job = await generate(call.service, dubOf(call), order);
      return { task_id: job.id };
    },
  ),

  jsonRoute(
    'POST /dub/preview-segment/{id}',
    { summary: 'Hear one line before the dub is made', guests: true },
    {
      segment_id: text,
      text,
      language: text,
      instruct: optional(text),
      profile_id: optional(text),
      speed: optional(number),
      duration: optional(number),
    },
    async (call, { segment_id: id, text: words, language, instruct = '', profile_id = '', speed, duration }) => {
      const { service, signal } = call;
      // A stand-alone line in the shape that castLines takes. Its start and end are both 0,
      // because the wanted length comes from duration and not from a place in the film.
      const line = { id, start: 0, end: 0, text: words, profile_id, instruct };
      const manner = { instruct, follow: false };
      // castLines settles the voices for a list and returns a function that gives the voice for a
      // line, so the same object is passed twice.
      const { voice } = (await castLines(service, dubOf(call), [line], manner, signal))(line);
      const path = join(await call.folder(), 'line.wav');
      const spoken = { text: words, language, speaker: profile_id, voice, speed: clamp(speed ?? 1, 0.25, 4) };
      // Only used when a duration is given. The slot is then that many seconds with no gap after
      // it, so a duration of 3 asks for speech that fits 3 seconds.
      const time = { slot: duration ?? 0, gap: 0, timing: 'strict_slot' as const, fit: {} };
      // A missing duration or one of 0 means that the line is spoken at its natural length,
      // without fitting.
      await (duration ? speakInto(service, spoken, time, path, signal) : speak(service, spoken, path, signal));
      return file(path, 'audio/wav');
    },
  ),
];
