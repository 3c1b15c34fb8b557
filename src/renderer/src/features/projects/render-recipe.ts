/*
 * Turns the summary stored with a finished book into text: `renderRecipe` for a single line,
 * `renderFacts` for a table of terms and values. Both read it through the `noted` schema instead
 * of trusting its declared type, then share `voiceLabel` and `speedLabel`. What is unknown becomes
 * an empty string on the way, and `renderFacts` drops such entries at the end.
 */
import { languageLabel } from '#page/lib/languages/name-languages.ts';
import { joinFacts, joinList } from '#page/i18n/joined.ts';
import * as v from 'valibot';
import { i18n, type PlainKey, type Translate } from '#page/i18n/index.ts';
import { formatTimestamp } from '#page/lib/format/seconds.ts';
import { readSound, soundEntries, soundValues, usually } from '#shared/utils/stored.ts';
import type { FinishedBook, RenderSummary } from '#shared/wire/narration.ts';
import { figure } from '#page/lib/format/figure.ts';

/** The settings that are shown, by the names that a render is ordered with. */
const OPTION_LABELS: Readonly<Record<string, PlainKey>> = {
  num_step: 'clone.steps',
  guidance_scale: 'clone.cfg',
  position_temperature: 'clone.pos_temp',
  class_temperature: 'clone.class_temp',
  postprocess_output: 'clone.postprocess',
  seed: 'audiobook.seed',
  emo_vector: 'audiobook.emotion_mix',
  emo_text: 'audiobook.emotion_text',
  emo_alpha: 'audiobook.emotion_alpha',
  vary_repeats: 'audiobook.vary_repeats',
  line_gap_ms: 'audiobook.line_gap',
  paragraph_gap_ms: 'audiobook.paragraph_gap',
  trim_edges: 'audiobook.trim_edges',
};

/** "1:02:03", and "2:03" below an hour. */
export const clock = (seconds: unknown): string => formatTimestamp(Number(seconds), { decimals: 0, hours: true });

const text = usually(v.string(), '');
/**
 * Valibot's `number` turns down NaN and `finite` turns down infinity, neither of which would make
 * a readable figure.
 */
const amount = v.pipe(v.number(), v.finite());
const count = usually(amount, 0);
const speedList = soundEntries(amount);

/** Other backends may have noted less, or otherwise. */
const noted = v.object({
  voices: soundEntries(v.object({ name: text, id: text })),
  speeds: speedList,
  engine: text,
  language: text,
  format: text,
  lines: count,
  words: count,
  chapter_titles: soundEntries(v.unknown()),
  options: soundValues(v.unknown()),
} satisfies Record<keyof RenderSummary, v.GenericSchema>);

/** "1.00×", or the slowest and the fastest. */
export function speedLabel(speeds: unknown): string {
  const known = readSound(speedList, speeds);
  // Must come before the next line: `Math.min()` of nothing is Infinity.
  if (known.length === 0) return '';
  // Rounded before they are compared, so speeds that look alike give one figure. Speeds 0.9, 1 and
  // 1.2 give the pair 0.90 and 1.20, hence a range.
  const [slowest, fastest] = [Math.min(...known), Math.max(...known)].map((speed) => figure(speed, 2));
  return slowest === fastest ? `${slowest}×` : `${slowest}–${fastest}×`;
}

/**
 * An empty name falls back to the id, which is why this uses `||` and not `??`.
 */
export const voiceLabel = (summary: RenderSummary): string =>
  joinList(readSound(noted, summary).voices.map(({ name, id }) => name || id));

/** How a book was made, in one line; empty when nothing is known. */
export function renderRecipe({ summary, duration_s: seconds }: FinishedBook): string {
  const { engine, speeds } = readSound(noted, summary);
  // A missing length and one of 0 both leave the clock out, where `clock(0)` would show a time.
  return joinFacts([voiceLabel(summary ?? {}), speedLabel(speeds), engine, seconds ? clock(seconds) : '']);
}

const settingText = (t: Translate, value: unknown) =>
  typeof value === 'boolean' ? t(value ? 'pronunciation.enabled' : 'pronunciation.disabled') : String(value);

/** All that was recorded of a book's making, as terms and values; null for books from before anything was. */
export function renderFacts(
  t: Translate,
  { summary, chapters }: FinishedBook,
): [term: PlainKey, value: string][] | null {
  if (!summary) return null;
  const { engine, speeds, language, format, lines, words, chapter_titles: titles, options } = readSound(noted, summary);
  // The book's own count wins, even when it is 0; the number of titles serves when there is none.
  const size = { chapters: chapters ?? titles.length, lines, words };
  // Options without a label are left out. `Object.hasOwn` keeps an inherited name such as
  // "toString" from passing as one, and makes the `!` below hold.
  const settings = Object.entries(options)
    .filter(([name]) => Object.hasOwn(OPTION_LABELS, name))
    .map(([name, value]) => `${t(OPTION_LABELS[name]!)} ${settingText(t, value)}`);
  const facts: [PlainKey, string][] = [
    ['projects.render_voice', voiceLabel(summary)],
    ['projects.render_speed', speedLabel(speeds)],
    ['projects.render_engine', engine],
    ['projects.render_language', joinList(language.split(', ').map((one) => one && languageLabel(one, i18n.language)))],
    ['projects.render_format', format.toUpperCase()],
    ['projects.render_size_label', t('projects.render_size', size)],
    ['projects.render_settings', joinFacts(settings)],
  ];
  // Drops the terms for which nothing was noted.
  return facts.filter(([, value]) => value !== '');
}
