/*
 * Has the lines translated, by the backend or by an agent program on this machine, into one
 * language or several in turn. Either way starts from the session as `translatable` reads it,
 * picks its lines with `linesWithin` and works inside `whileTranslating`, so that `run` admits one
 * step at a time. Results are committed first and failures thrown afterwards, which keeps the
 * lines that succeeded and lets a retry ask for the rest. The batch functions settle one scope for
 * all languages and leave the sequence to `runBatch`.
 */
import { countsFor } from '#shared/utils/glossary-language.ts';
import type { GlossaryTerm } from '#shared/wire/dubbing.ts';
import type { AskedOf } from '#shared/wire/route.ts';
import * as translateRoutes from '#shared/wire/routes/dub/translate.ts';
import * as glossaryRoutes from '#shared/wire/routes/glossary.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { beginAppActivity } from '#page/lib/backend/activities.ts';
import { translationTargetLabel } from '#page/lib/languages/language-codes.ts';
import { dubSession } from '../dub-session.ts';
import type { AgentId } from '#shared/wire/agents.ts';
import type { DubSession, DubTarget } from '../session-fields.ts';
import { commitStep } from '../edit-history.ts';
import { dialectMatchesLang, dialectWasIgnored, dubSourceLanguage } from '../languages.ts';
import { type DubLine, wordsIn } from '../line.ts';
import { hasCompleteTranslation, isUntranslated, untranslatedLines } from '../progress.ts';
import { returnToLanguage } from '../session-settings.ts';
import { translationResults, withTranslations } from '../translated-lines.ts';
import { finishTranslationRun, startTranslationRun, updateTranslationRun } from '../translation-activity.ts';
import { runLocalTranslationAgent } from './agent.ts';
import { currentBatch, runBatch } from './batch.ts';
import { run, type StepEnd } from './run.ts';

const SOME_FAILED = 'Some translation segments failed';

/**
 * Read within the step, so that a cancellation ends it too and a failure to read it fails the
 * translation. No answer counts as no terms.
 */
async function readGlossary(jobId: string, code: string, signal: AbortSignal): Promise<GlossaryTerm[]> {
  const terms = await apiJson(glossaryRoutes.list, { path: { id: jobId }, signal });
  return (terms ?? []).filter((term) => countsFor(term, code));
}

/** A dialect stays chosen while other languages are translated: it goes with its own only. */
export const dialectFor = ({ dialect }: DubSession, language: string): string | undefined =>
  dialect && dialectMatchesLang(dialect, language) ? dialect : undefined;

export const sourceLanguageOf = ({ sourceLanguage, sourceLang }: DubSession): string | undefined =>
  dubSourceLanguage(sourceLanguage, sourceLang);

type TranslateRequest = AskedOf<typeof translateRoutes.translate>['json'];

function translateRequest(
  session: DubSession,
  lines: readonly DubLine[],
  target: string,
  provider: string,
  terms: GlossaryTerm[],
): TranslateRequest {
  // Blank directions and an empty glossary go as undefined, not as empty values. `slot_seconds` is
  // the time that a line has to be spoken in: one from 12 to 14.5 gets 2.5.
  return {
    job_id: session.jobId,
    source_lang: sourceLanguageOf(session),
    target_lang: target,
    provider,
    quality: session.quality,
    translation_instructions: session.translationInstructions,
    auto_glossary: session.autoGlossary,
    reflect: session.reflectPass,
    condense: session.condenseSuggest,
    dialect: dialectFor(session, target),
    glossary:
      terms.length > 0
        ? terms.map(({ source, target: word, note }) => ({ source, target: word, note: note ?? '' }))
        : undefined,
    segments: lines.map((line): TranslateRequest['segments'][number] => ({
      id: line.id,
      text: line.source,
      direction: line.direction?.trim() || undefined,
      start: line.start,
      end: line.end,
      slot_seconds: line.end - line.start,
    })),
  };
}

/** The session as a translation begins with it, or null when there is nothing to translate. */
function translatable() {
  const session = dubSession.getState();
  const { jobId, segments, recovery } = session;
  // An interrupted step stands in the way until it is resumed or discarded. `jobId` is returned
  // separately because the check has narrowed it to a value that isn't null.
  return jobId && segments.length > 0 && !recovery ? { session, jobId } : null;
}

/** Whoever asks again for a translation wants to see it, whatever shows by now. */
function showAgain(code: string): void {
  const { target } = dubSession.getState();
  const lang = translationTargetLabel(code);
  if (lang && lang !== target) returnToLanguage({ lang, code });
}

/**
 * When another step is running, `run` returns 'cancelled' without calling `work`; the activity is
 * released then as well.
 */
async function whileTranslating(work: (signal: AbortSignal) => Promise<void>): Promise<StepEnd> {
  const release = beginAppActivity('translation');
  try {
    return await run('translating', work);
  } finally {
    release();
  }
}

/** Only the lines whose translation has failed, or all that have none; else all but those that somebody has translated. */
interface Scope {
  only?: 'failed' | 'missing' | undefined;
}

const failedLines = (lines: readonly DubLine[], code: string) => lines.filter((line) => wordsIn(line, code).error);

/**
 * Without a scope, a line needs source text, and a translation written by hand protects it only
 * while there is one: an edited line whose translation counts as missing is taken again. The two
 * named scopes return before the check for source text, which is why the agent's caller filters
 * once more.
 */
function linesWithin(lines: readonly DubLine[], code: string, only: Scope['only']): readonly DubLine[] {
  if (only === 'failed') return failedLines(lines, code);
  if (only === 'missing') return untranslatedLines(lines, code);
  // What is said only in the translation, such as the rest of a line that was split, stays as it is. So does what somebody
  // has written.
  return lines.filter((line) => line.source.trim() && (!wordsIn(line, code).text_edited || isUntranslated(line, code)));
}

/** Somebody has written all translations, so that none is made again. */
export function areAllWritten(targets: readonly DubTarget[]): boolean {
  // Both conditions are needed. A complete translation may be made by machine, and then
  // `linesWithin` still finds lines to redo; a line without source text may lack its translation,
  // though `linesWithin` passes it over. An empty list of targets gives true.
  const { segments } = dubSession.getState();
  return targets.every(
    ({ code }) => hasCompleteTranslation(segments, code) && linesWithin(segments, code, undefined).length === 0,
  );
}

/** An agent program on this machine translates the lines. */
export async function translateDubWithAgent(
  target: string,
  agent: AgentId,
  targetLabel = target,
  { only }: Scope = {},
): Promise<StepEnd> {
  const begun = translatable();
  if (!begun) return 'cancelled';
  const { session, jobId } = begun;
  // An agent has to answer for each line that it is given.
  const lines = linesWithin(session.segments, target, only).filter((line) => line.source.trim());
  // Having nothing to do counts as success, so a batch can go on to its next language. No step
  // begins and the phase stays as it is.
  if (lines.length === 0) return 'complete';
  return whileTranslating(async (signal) => {
    const glossary = await readGlossary(jobId, target, signal);
    const request = {
      agent,
      purpose: 'translate',
      sourceLanguage: sourceLanguageOf(session),
      targetLanguage: targetLabel,
      dialect: dialectFor(session, target),
      translationInstructions: session.translationInstructions,
      glossary,
      segments: lines.map((line) => ({ id: line.id, sourceText: line.source, start: line.start, end: line.end })),
    } as const;
    // `retry` reads this when it is called, not when it is handed over. Once the agent has failed,
    // a retry therefore asks for the failed lines instead of the first scope.
    let missing = only;
    const retry = () => {
      showAgain(target);
      void translateDubWithAgent(target, agent, targetLabel, { only: missing });
    };
    const { translations, failure } = await runLocalTranslationAgent(request, signal, retry);
    const results = translationResults(lines, translations);
    if (failure) missing = 'failed';
    const made: Partial<DubSession> = {
      quality: 'agent',
      agentCli: agent,
      translationFallback: false,
      dialectIgnored: false,
      dialectUsed: undefined,
      phase: 'editing',
      segments: withTranslations(session.segments, results, target, true),
    };
    // Comes before both throws: `landing` adds the error but doesn't touch the lines, so whatever
    // was translated stays in the session.
    commitStep(made, currentBatch());
    if (failure) throw failure;
    if ([...results.values()].some(({ error }) => error)) throw new Error(SOME_FAILED);
  });
}

/** Complete when every line that was asked for is translated, in the chosen quality. */
export async function translateDub(target: string, provider: string, { only }: Scope = {}): Promise<StepEnd> {
  const begun = translatable();
  if (!begun) return 'cancelled';
  const { session, jobId } = begun;
  const lines = linesWithin(session.segments, target, only);
  if (lines.length === 0) return 'complete';

  // These two outlive the step because the outcome is settled after `run` has returned. If `run`
  // refuses to begin, `activity` is never set and there is no run to finish.
  let activity = '';
  let agentMissing = false;
  const reached = await whileTranslating(async (signal) => {
    const rows = lines.map((line) => ({ id: line.id, source: line.source }));
    // Looks at the lines as they are when the retry is asked for. If 2 of 10 have failed, those 2
    // are sent; if the request broke off before any line got a result and none had failed earlier,
    // the first scope applies again.
    const retry = () => {
      showAgain(target);
      const failed = failedLines(dubSession.getState().segments, target);
      void translateDub(target, provider, { only: failed.length > 0 ? 'failed' : only });
    };
    // Started ahead of the glossary, so that a failure to read that is shown with this run too.
    activity = startTranslationRun({ jobId, agent: provider, target, purpose: 'translate', rows, retry });

    const json = translateRequest(session, lines, target, provider, await readGlossary(jobId, target, signal));
    const answer = await apiJson(translateRoutes.translate, { json, signal });
    // An answer can still arrive after the cancellation. Without this check it would be committed,
    // and the step would end as complete.
    signal.throwIfAborted();
    const results = translationResults(lines, answer.translated ?? []);
    const outcome = (id: string) => {
      const { text, error } = results.get(id) ?? {};
      return error ? { error } : { text };
    };
    updateTranslationRun(activity, { rows: rows.map((row) => ({ ...row, ...outcome(row.id) })) });

    // The backend reports here that it had no model for the chosen quality. With 'agent' chosen,
    // the quality stays and the step later counts as failed; any other quality drops to 'fast',
    // and the step can still be complete.
    const fallback = answer.cinematic_skipped === 'no-llm-configured';
    const byAgent = session.quality === 'agent';
    agentMissing = fallback && byAgent;
    // The notes on the dialect change only if at least one line got a text without an error.
    // Otherwise they go on describing the translation that is still there.
    const landed = [...results.values()].some(({ text, error }) => text && !error);
    const ignored = dialectWasIgnored(answer);
    const made: Partial<DubSession> = {
      ...(fallback && !byAgent && { quality: 'fast' }),
      translationFallback: fallback,
      ...(landed && { dialectIgnored: ignored, dialectUsed: ignored ? answer.dialect_used : undefined }),
      phase: 'editing',
      segments: withTranslations(session.segments, results, target, byAgent && !fallback),
    };
    commitStep(made, currentBatch());
    if ([...results.values()].some(({ error }) => error)) throw new Error(SOME_FAILED);
  });

  // Only a complete step is turned into a failed one; a cancelled step stays cancelled. The error
  // is read after `run`, because `landing` has put it there by then. For a missing agent there may
  // be none, and undefined is passed.
  const end = agentMissing && reached === 'complete' ? 'failed' : reached;
  if (activity) {
    const { error } = dubSession.getState();
    finishTranslationRun(activity, end, end === 'failed' ? (error ?? undefined) : undefined);
  }
  return end;
}

const settled = () => 'editing' as const;

/** A run of several languages adds what is missing. Where nothing is, it is asked to translate everything anew. */
function scopeOf(targets: readonly DubTarget[]): Scope {
  // Judged over all targets together: if one of two languages has gaps, both run with 'missing',
  // and the complete one isn't made anew.
  const { segments } = dubSession.getState();
  return targets.every(({ code }) => hasCompleteTranslation(segments, code)) ? {} : { only: 'missing' };
}

/** One language after the other. Ends as `runBatch` does. */
export function translateDubBatch(targets: readonly DubTarget[], provider: string): Promise<string[] | null> {
  // Fixed before the first language begins. Judged again for each, it would change midway: once
  // the only incomplete language was filled, the next would find everything complete and be
  // translated from scratch.
  const scope = scopeOf(targets);
  return runBatch(targets, ({ code }) => translateDub(code, provider, scope), settled);
}

/**
 * `code` is the key under which the words are kept, while `lang` is the name that the agent is
 * given for the language.
 */
export function translateDubBatchWithAgent(targets: readonly DubTarget[], agent: AgentId): Promise<string[] | null> {
  const scope = scopeOf(targets);
  return runBatch(targets, ({ code, lang }) => translateDubWithAgent(code, agent, lang, scope), settled);
}
