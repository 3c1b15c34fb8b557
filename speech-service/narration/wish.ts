/*
 * Turns what a client sent into the settled values that a book is made from. readPlans gives
 * chapters a title and their spans a speed within bounds, readBinding fills in the defaults of the
 * finished file, and readChapters takes the plans and works out voices, moods, language and craft.
 * Numbers out of range are moved to the nearest bound rather than refused, while a text with
 * nothing to speak is refused before any other work.
 */
import { clamp } from '#shared/utils/clamp.ts';
import type { ChapterPlan } from '#shared/utils/manuscript/spans.ts';
import { type BindingWish, type Reading, reading, type SentChapters } from '#shared/wire/book-wish.ts';
import { withoutGaps } from '#shared/utils/without-gaps.ts';
import { hasMoods } from '../engines/catalogue.ts';
import { describeTiers } from '../engines/performance.ts';
import { sayFor } from '../engines/voice-model.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { weightsOf } from '../speech/delivery.ts';
import { pauseFillOf } from '../studio/pause-fill.ts';
import { requireLanguage } from '../studio/require-language.ts';
import { say } from '../texts.ts';
import { Cast } from './cast.ts';
import { chapterName } from './chapter-name.ts';
import { requireCover } from './covers.ts';
import { isSpoken, lineCutter } from './lines.ts';
import type { Binding } from './order.ts';
import { withVoices } from './parts.ts';

const LONGEST_GAP_MS = 10_000;

/**
 * A cover is looked up only where a path was given; an empty path counts as none.
 */
export function readBinding(service: Service, wish: BindingWish): Binding {
  const { format = 'm4b', metadata: details = {}, loudness = 'off', cover_path } = wish;
  return { format, loudness, details, cover: cover_path ? requireCover(service, cover_path) : undefined };
}

/**
 * Leaves undefined as it is, so that a fallback after it can still apply. For 1 to 128, a wish of
 * 0 gives 1 and 200 gives 128, not the fallback.
 */
const within = (value: number | undefined, low: number, high: number) =>
  value === undefined ? undefined : clamp(value, low, high);

/** Everything that the sound of these chapters follows from. */
export async function readChapters(service: Service, plans: readonly ChapterPlan[], wish: Reading) {
  // Taken once, before anything is awaited: moods, wording and the engine's id then all belong to
  // the same engine, even if another becomes active meanwhile.
  const { activeEngine: engine } = service;
  if (!plans.some(({ spans }) => spans.some((span) => isSpoken(span.text))))
    throw new Refusal(422, say('There is nothing to speak in this text'));
  const cast = new Cast(service, wish.default_voice, wish.voice_map ?? {});
  // A gap left out is 0, and 15,000 ms become 10,000.
  const gap = (wanted: number | undefined) => within(wanted, 0, LONGEST_GAP_MS) ?? 0;
  // A span's own cue counts in full; emo_alpha weakens only emo_text, which stands in where a span
  // has no cue.
  const moodsFor = async (cue: string | undefined) => {
    const words = cue ?? wish.emo_text;
    return !hasMoods(engine) || !words ? undefined : await weightsOf(words, cue ? 1 : (wish.emo_alpha ?? 1));
  };
  // Each different cue is weighed once, however many spans share it. Spans without one add
  // undefined, under which the moods of emo_text are found.
  const cues = new Set(plans.flatMap(({ spans }) => spans.map(({ emotion }) => emotion)));
  // Weighed beforehand because moodsOf below answers at once and can't wait.
  const moods = new Map(await Promise.all([...cues].map(async (cue) => [cue, await moodsFor(cue)] as const)));
  const linesOf = lineCutter(cast, {
    lineGap: gap(wish.line_gap_ms),
    paragraphGap: gap(wish.paragraph_gap_ms),
    seed: wish.seed,
    varied: wish.vary_repeats === true,
    say: (text, speaking) => sayFor(service, engine, text, speaking),
    moodsOf: (cue) => moods.get(cue),
  });
  // Without a tier for speech, steps and polish stay undefined unless the wish names them.
  const tier = describeTiers(service).targets?.tts ?? {};
  const craft = {
    // What the wish leaves open follows the choice between speed and quality.
    steps: within(wish.num_step, 1, 128) ?? tier.steps,
    guidance: within(wish.guidance_scale, 0, 6),
    order: within(wish.position_temperature, 0, 10),
    variation: within(wish.class_temperature, 0, 2),
    polish: wish.postprocess_output ?? tier.postprocess,
  };
  return withVoices(service, {
    engine: engine.id,
    voices: cast.voices,
    craft: withoutGaps(craft),
    trimmed: wish.trim_edges === true,
    pauseFill: pauseFillOf(service).mode,
    made: { speakers: cast.speakers, options: optionsOf(wish) },
    chapters: plans.map(({ title, spans }) => {
      // A single word tells no language: the whole chapter does.
      const text = spans.map((span) => span.text).join(' ');
      // Settled for each chapter, so the chapters of one book may differ in language.
      const language = requireLanguage(wish.language, text, cast.language);
      return { title, language: language.name, lines: linesOf(spans, language.code) };
    }),
  });
}

/** What was chosen besides voices and language. */
const optionsOf = (wish: Reading) =>
  withoutGaps(
    Object.fromEntries(
      Object.keys(reading)
        .filter((name) => !['default_voice', 'voice_map', 'language'].includes(name))
        .map((name) => [name, wish[name as keyof typeof reading]] as const),
    ),
  );

/**
 * A blank title gives way to a name made from the chapter's place, counted from 1. A speed of 0.1
 * becomes 0.25 and 9 becomes 4, while one left out becomes null. An empty emotion is dropped
 * altogether, so that readChapters falls back to emo_text for it.
 */
export const readPlans = (chapters: SentChapters): ChapterPlan[] =>
  chapters.map(({ title, spans }, at) => ({
    title: title?.trim() ? title : chapterName(at + 1),
    spans: spans.map(({ voice_id = null, text, pause_ms_after = 0, speed, join, emotion }) => ({
      voice_id,
      text,
      pause_ms_after,
      speed: speed === undefined ? null : clamp(speed, 0.25, 4),
      ...(join && { join }),
      ...(emotion && { emotion }),
    })),
  }));
