import type { ChapterPlan, RenderSpan } from '#shared/utils/manuscript/spans.ts';
import { isRecord } from '#shared/utils/parse-record.ts';
import { flag, integer, number, oneOf, optional, record, text, type Values } from '../http/fields.ts';
import { hasMoods } from '../engines/catalogue.ts';
import { describeTiers } from '../engines/performance.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { weightsOf } from '../speech/delivery.ts';
import { pauseFillOf } from '../studio/pause-fill.ts';
import { requireLanguage } from '../studio/require-language.ts';
import { clamp } from '../speech/voice.ts';
import { Cast } from './cast.ts';
import { requireCover } from './covers.ts';
import { isSpoken, lineCutter } from './lines.ts';
import type { Binding, Order } from './order.ts';

/** How a book is read, whatever is bound of it. */
export const reading = {
  default_voice: optional(text),
  voice_map: optional(record),
  language: optional(text),
  num_step: optional(integer),
  guidance_scale: optional(number),
  position_temperature: optional(number),
  class_temperature: optional(number),
  postprocess_output: optional(flag),
  seed: optional(integer),
  vary_repeats: optional(flag),
  emo_text: optional(text),
  emo_alpha: optional(number),
  line_gap_ms: optional(number),
  paragraph_gap_ms: optional(number),
  trim_edges: optional(flag),
};

export const binding = {
  format: optional(oneOf('m4b', 'mp3')),
  metadata: optional(record),
  loudness: optional(oneOf('off', 'acx', 'podcast')),
  cover_path: optional(text),
};

const DETAILS = ['title', 'author', 'narrator', 'year', 'genre', 'description'] as const;
const LONGEST_GAP_MS = 10_000;

export function readBinding(service: Service, wish: Values<typeof binding>): Binding {
  const { format = 'm4b', metadata = {}, loudness = 'off', cover_path } = wish;
  const details = DETAILS.flatMap((name) => {
    const value = metadata[name];
    const said = typeof value === 'number' ? String(value) : value;
    return typeof said === 'string' && said.trim() ? [[name, said.trim()]] : [];
  });
  const cover = cover_path ? requireCover(service, cover_path) : undefined;
  return { format, loudness, cover, details: Object.fromEntries(details) as Binding['details'] };
}

const within = (value: number | undefined, low: number, high: number) =>
  value === undefined ? undefined : clamp(value, low, high);

/** Everything that the sound of these chapters follows from. */
export function readChapters(service: Service, plans: readonly ChapterPlan[], wish: Values<typeof reading>) {
  const { activeEngine: engine } = service;
  if (!plans.some(({ spans }) => spans.some((span) => isSpoken(span.text))))
    throw new Refusal(422, 'There is nothing to speak in this text');
  const cast = new Cast(service, wish.default_voice, wish.voice_map ?? {});
  const gap = (wanted: number | undefined) => within(wanted, 0, LONGEST_GAP_MS) ?? 0;
  const linesOf = lineCutter(cast, {
    lineGap: gap(wish.line_gap_ms),
    paragraphGap: gap(wish.paragraph_gap_ms),
    seed: wish.seed,
    varied: wish.vary_repeats === true,
    say: service.dictionary.say,
    moodsOf: (cue) => {
      const words = cue ?? wish.emo_text;
      return !hasMoods(engine) || !words ? undefined : weightsOf(words, cue ? 1 : (wish.emo_alpha ?? 1));
    },
  });
  const tier = describeTiers(service).targets?.tts ?? {};
  const craft = {
    // What the wish leaves open follows the choice between speed and quality.
    steps: within(wish.num_step, 1, 128) ?? tier.steps,
    guidance: within(wish.guidance_scale, 0, 6),
    order: within(wish.position_temperature, 0, 10),
    variation: within(wish.class_temperature, 0, 2),
    polish: wish.postprocess_output ?? tier.postprocess,
  };
  return {
    engine: engine.id,
    voices: cast.voices,
    craft: Object.fromEntries(Object.entries(craft).filter(([, value]) => value !== undefined)) as Order['craft'],
    trimmed: wish.trim_edges === true,
    pauseFill: pauseFillOf(service).mode,
    made: { speakers: cast.speakers, options: optionsOf(wish) },
    chapters: plans.map(({ title, spans }) => {
      // A single word tells no language: the whole chapter does.
      const text = spans.map((span) => span.text).join(' ');
      const language = requireLanguage(engine, wish.language, text, cast.language);
      return { title, language: language.name, lines: linesOf(spans, language.code) };
    }),
  };
}

/** What was chosen besides voices and language. */
const optionsOf = (wish: Values<typeof reading>) =>
  Object.fromEntries(
    Object.keys(reading)
      .filter((name) => !['default_voice', 'voice_map', 'language'].includes(name))
      .map((name) => [name, wish[name as keyof typeof reading]] as const)
      .filter(([, value]) => value !== undefined),
  );

/** The chapters of a story, as the page has cut them. */
export function readPlans(chapters: readonly unknown[]): ChapterPlan[] {
  return chapters.map((chapter, at) => {
    const spans = isRecord(chapter) ? chapter['spans'] : undefined;
    if (!isRecord(chapter) || !Array.isArray(spans)) throw unfit(at);
    const title = chapter['title'];
    return {
      title: typeof title === 'string' && title.trim() ? title : `Chapter ${at + 1}`,
      spans: spans.map((span: unknown) => readSpan(span) ?? fail(at)),
    };
  });
}

const unfit = (at: number) =>
  new Refusal(422, [{ type: 'value_error', loc: ['body', 'chapters', String(at)], msg: 'Value does not fit' }]);

const fail = (at: number): never => {
  throw unfit(at);
};

function readSpan(span: unknown): RenderSpan | undefined {
  if (!isRecord(span)) return undefined;
  const { voice_id = null, text: said, pause_ms_after: pause = 0, speed = null, join, emotion } = span;
  if (typeof said !== 'string' || typeof pause !== 'number' || !(pause >= 0)) return undefined;
  return {
    voice_id: typeof voice_id === 'string' ? voice_id : null,
    text: said,
    pause_ms_after: pause,
    speed: typeof speed === 'number' && speed > 0 ? clamp(speed, 0.25, 4) : null,
    ...((join === 'paragraph' || join === 'continue') && { join }),
    ...(typeof emotion === 'string' && emotion && { emotion }),
  };
}
