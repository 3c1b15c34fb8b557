import type { DubSegment } from '#shared/wire/dub-line.ts';
import type { FitRow } from '#shared/wire/dubbing.ts';
import type { AskedOf } from '#shared/wire/route.ts';
import * as speechRoutes from '#shared/wire/routes/dub/speech.ts';
import { apiJson } from '#page/lib/api/client.ts';
import type { DubSession } from '../session-fields.ts';
import { withFields } from '../line-fields.ts';
import { withWords } from '../line-language.ts';
import { runLocalTranslationAgent } from './agent.ts';
import { dialectFor, sourceLanguageOf } from './translate.ts';

/** How long a spoken line may be, as a share of its time. */
const FITS = { least: 0.9, most: 1.04 };
/** A line that came out this short is a fault of the speech, which no other wording mends. */
const BROKEN_BELOW = 0.45;

export const AGENT_FIT_BLOCKING_ERRORS: readonly string[] = ['no-llm', 'fit-provider-failed'];
export const DUB_AGENT_UNAVAILABLE = 'DUB_AGENT_UNAVAILABLE';

export interface Target {
  /** Its name. */
  language: string;
  code: string;
}

/** A line that an agent has written, and that came out too long or too short. */
type Miss = AskedOf<typeof speechRoutes.fit>['json']['segments'][number];

export const missedLines = (lines: readonly DubSegment[], scores: readonly number[], code: string): Miss[] =>
  lines.flatMap((line, position) => {
    const score = scores[position] ?? 1;
    const misses = (score < FITS.least || score > FITS.most) && score >= BROKEN_BELOW;
    if (!misses || line.agent_generated_lang !== code) return [];
    const slot = line.end - line.start;
    return {
      id: line.id,
      text: line.text,
      source_text: line.text_original,
      context_before: lines[position - 1]?.text_original,
      context_after: lines[position + 1]?.text_original,
      slot_seconds: slot,
      measured_seconds: score * slot,
    };
  });

async function askAgent(misses: readonly Miss[], target: Target, session: DubSession, signal: AbortSignal) {
  const { agentCli: agent, translationInstructions } = session;
  if (!agent) {
    const json = {
      target_lang: target.code,
      segments: [...misses],
      translation_instructions: translationInstructions,
    };
    const answer = await apiJson(speechRoutes.fit, { json, signal });
    return answer?.segments ?? [];
  }
  const request = {
    agent,
    purpose: 'fit',
    sourceLanguage: sourceLanguageOf(session),
    targetLanguage: target.language,
    dialect: dialectFor(session, target.code),
    translationInstructions,
    segments: misses.map((miss) => ({
      id: miss.id,
      sourceText: miss.source_text || miss.text,
      currentText: miss.text,
      start: 0,
      end: miss.slot_seconds,
      measuredSeconds: miss.measured_seconds,
    })),
  } as const;
  const { translations, failure } = await runLocalTranslationAgent(request, signal);
  if (failure) throw failure;
  const before = new Map(misses.map(({ id, text }) => [id, text]));
  return translations.map(({ id, text }): FitRow => ({ id, text, changed: text !== before.get(id) }));
}

/** New wordings by line, for those lines that got one. */
export async function fitLines(misses: readonly Miss[], target: Target, session: DubSession, signal: AbortSignal) {
  const rows = await askAgent(misses, target, session, signal);
  if (rows.some(({ error }) => error && AGENT_FIT_BLOCKING_ERRORS.includes(error)))
    throw new Error(DUB_AGENT_UNAVAILABLE);
  return new Map(
    rows.flatMap(({ id, text, changed }) => {
      const wording = changed ? text?.trim() : '';
      return wording ? [[String(id), wording] as const] : [];
    }),
  );
}

export const withWordings = (lines: readonly DubSegment[], wordings: ReadonlyMap<string, string>, code: string) =>
  lines.map((line): DubSegment => {
    const text = wordings.get(line.id);
    if (!text) return line;
    const translations = { ...line.translations, [code]: text };
    const reworded = withWords(line, text);
    return withFields(reworded, {
      translations,
      cue_source_id: undefined,
      sync_ratio: undefined,
      fit_status: undefined,
    });
  });
