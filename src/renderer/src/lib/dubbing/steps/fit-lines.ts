/*
 * Finds the spoken lines that miss their time and gets new wordings for them. `missedLines` turns
 * scores into misses, `fitLines` has an agent reword them, and `withWordings` puts the result into
 * the lines. Nothing here touches the session's state: the caller passes lines in, stores what
 * comes back and speaks the reworded lines again.
 */
import type { FitRow } from '#shared/wire/dubbing.ts';
import type { AskedOf } from '#shared/wire/route.ts';
import * as speechRoutes from '#shared/wire/routes/dub/speech.ts';
import { apiJson } from '#page/lib/api/client.ts';
import type { DubSession } from '../session-fields.ts';
import { NO_SPEECH } from '../findings.ts';
import { type DubLine, textIn, withWords, wordsIn } from '../line.ts';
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

export const missedLines = (lines: readonly DubLine[], scores: readonly number[], code: string): Miss[] =>
  lines.flatMap((line, position) => {
    // Scores belong to lines by position, so both lists must have the same order. A line without a
    // score counts as 1, which fits.
    const score = scores[position] ?? 1;
    // In a slot of 2 seconds, a score of 1.2 means 2.4 seconds of speech and is a miss; 1.0 fits,
    // and 0.3 is passed over as broken.
    const misses = (score < FITS.least || score > FITS.most) && score >= BROKEN_BELOW;
    if (!misses || !wordsIn(line, code).isByAgent) return [];
    const slot = line.end - line.start;
    return {
      id: line.id,
      text: textIn(line, code),
      source_text: line.source,
      context_before: lines[position - 1]?.source,
      context_after: lines[position + 1]?.source,
      slot_seconds: slot,
      measured_seconds: score * slot,
    };
  });

async function askAgent(misses: readonly Miss[], target: Target, session: DubSession, signal: AbortSignal) {
  const { agentCli: agent, translationInstructions } = session;
  // Without a chosen agent program the backend does the rewording; otherwise the bridge's agent
  // does, and its answer is brought into the same row shape.
  if (!agent) {
    const json = {
      target_lang: target.code,
      segments: [...misses],
      translation_instructions: translationInstructions,
    };
    const answer = await apiJson(speechRoutes.fit, { json, signal });
    return answer?.segments ?? [];
  }
  // Times are relative here: each line starts at 0, so `end` is the length of its slot.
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
  // Unlike a translation, a fit is not kept in part: wordings that came before the failure are
  // dropped.
  if (failure) throw failure;
  const before = new Map(misses.map(({ id, text }) => [id, text]));
  return translations.map(({ id, text }): FitRow => ({ id, text, changed: text !== before.get(id) }));
}

/** New wordings by line, for those lines that got one. */
export async function fitLines(misses: readonly Miss[], target: Target, session: DubSession, signal: AbortSignal) {
  const rows = await askAgent(misses, target, session, signal);
  // One row with a blocking error rejects the whole answer, even if other rows have wordings.
  if (rows.some(({ error }) => error && AGENT_FIT_BLOCKING_ERRORS.includes(error)))
    throw new Error(DUB_AGENT_UNAVAILABLE);
  return new Map(
    rows.flatMap(({ id, text, changed }) => {
      // Unchanged and blank texts are dropped, so an empty map tells the caller that speaking
      // again would gain nothing.
      const wording = changed ? text?.trim() : '';
      return wording ? [[String(id), wording] as const] : [];
    }),
  );
}

/**
 * Lines without a new wording stay the same objects. For the others the order of the spread
 * matters: `NO_SPEECH` has to override the old words' fields, and the new text comes after both.
 */
export const withWordings = (lines: readonly DubLine[], wordings: ReadonlyMap<string, string>, code: string) =>
  lines.map((line) => {
    const text = wordings.get(line.id);
    return text ? withWords(line, code, { ...wordsIn(line, code), ...NO_SPEECH, text, merge_parts: undefined }) : line;
  });
