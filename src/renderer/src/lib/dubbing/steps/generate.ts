import type { AskedOf } from '#shared/wire/route.ts';
import * as speechRoutes from '#shared/wire/routes/dub/speech.ts';
import * as toolRoutes from '#shared/wire/routes/tools.ts';
import { tr } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { beginAppActivity } from '#page/lib/backend/activities.ts';
import { cachedTtsLanguagesSupported } from '#page/lib/languages/language-support.ts';
import { dubSession, patch } from '../dub-session.ts';
import type { DubSession, DubTarget } from '../session-fields.ts';
import { segmentGenInputs } from '../generation-inputs.ts';
import { untranslatedLines } from '../progress.ts';
import { cueIn, type DubLine, textIn } from '../line.ts';
import { currentBatch, runBatch } from './batch.ts';
import { fitLines, missedLines, withWordings, type Target } from './fit-lines.ts';
import { watchGeneration } from './render.ts';
import { run, type StepEnd } from './run.ts';
import { translateDub } from './translate.ts';

/** How often an agent may reword lines that don't fit their time. */
const MAX_FIT_PASSES = 2;
/** Shorter lines are never spoken. */
const SHORTEST_S = 0.05;

interface GenerateOptions {
  /** Only these lines are spoken anew. */
  regenOnly?: readonly string[] | undefined;
  preview?: boolean;
}

type GenerateRequest = AskedOf<typeof speechRoutes.generate>['json'];

const spokenLine = (line: DubLine, code: string): GenerateRequest['segments'][number] => ({
  start: line.start,
  end: line.end,
  gain: line.gain === 1 ? undefined : line.gain,
  ...segmentGenInputs(line, code),
  cue_source_id: cueIn(line, code),
});

/** What all lines are spoken with. */
const MANNER = [
  'steps',
  'guidance',
  'speed',
  'instruct',
  'timingStrategy',
  'fitOptions',
  'voiceMatch',
] as const satisfies (keyof DubSession)[];

/** Whether what has changed may be heard in lines that were spoken before. */
export const isHeardOtherwise = (now: DubSession, before: DubSession): boolean =>
  now.segments !== before.segments || MANNER.some((field) => now[field] !== before[field]);

const mannerOf = (session: Pick<DubSession, (typeof MANNER)[number]>) =>
  ({
    num_step: session.steps,
    guidance_scale: session.guidance ?? 2,
    speed: session.speed ?? 1,
    instruct: session.instruct || undefined,
    timing_strategy: session.timingStrategy,
    fit_options: session.timingStrategy === 'smart_fit' ? session.fitOptions : undefined,
    voice_match: session.voiceMatch,
  }) satisfies Partial<GenerateRequest>;

function generateRequest(session: DubSession, target: Target, { regenOnly, preview = false }: GenerateOptions) {
  const { segments } = session;
  return {
    segments: segments.map((line) => spokenLine(line, target.code)),
    segment_ids: segments.map(({ id }) => id),
    regen_only: regenOnly ? [...regenOnly] : null,
    stored_hashes: session.fingerprintsByLang[target.code],
    language: target.language,
    language_code: target.code,
    ...mannerOf(session),
    preview: session.quality !== 'agent' && preview,
  } satisfies GenerateRequest;
}

function requireSpokenLanguages(
  { segments }: DubSession,
  { language, code }: Target,
  regenOnly?: readonly string[],
): void {
  const spoken = segments.filter(
    (line) => textIn(line, code).trim() && line.end - line.start > SHORTEST_S && (regenOnly?.includes(line.id) ?? true),
  );
  const languages = [...new Set(spoken.map(({ target_lang: own }) => own || language))];
  if (!cachedTtsLanguagesSupported(queryClient, 'dub', languages))
    throw new Error(tr('languagePicker.chooseSupported'));
}

/** Speaks the lines once, and gives how long each came out. */
async function render(jobId: string, target: Target, options: GenerateOptions, signal: AbortSignal) {
  const session = dubSession.getState();
  requireSpokenLanguages(session, target, options.regenOnly);
  const request = generateRequest(session, target, options);
  const answer = await apiJson(speechRoutes.generate, { path: { id: jobId }, json: request, signal });
  patch({ taskId: answer.task_id, pendingTiming: request.timing_strategy });
  const asked = { code: target.code, anew: options.regenOnly ?? [] };
  return watchGeneration(answer.task_id, signal, asked, request.segment_ids);
}

/**
 * Speaks, measures, and has an agent reword what doesn't fit its time. Only the reworded lines are then spoken anew.
 */
async function renderFitting(jobId: string, target: Target, options: GenerateOptions, signal: AbortSignal) {
  let regenOnly = options.regenOnly;
  for (let passes = 0; ; passes += 1) {
    const session = dubSession.getState();
    patch({
      phase: 'generating',
      event: null,
      agentPass: {
        stage: passes === 0 ? 'measuring' : 'rerendering',
        pass: passes + 1,
        remaining: (regenOnly ?? session.segments).length,
      },
    });
    const { syncScores } = await render(jobId, target, { regenOnly }, signal);
    const misses = passes < MAX_FIT_PASSES ? missedLines(dubSession.getState().segments, syncScores, target.code) : [];
    if (misses.length === 0) return;
    const agentPass = { stage: 'adapting', pass: passes + 1, remaining: misses.length } as const;
    patch({ phase: 'translating', event: null, agentPass });
    const wordings = await fitLines(misses, target, session, signal);
    if (wordings.size === 0) return;
    patch({ segments: withWordings(dubSession.getState().segments, wordings, target.code) });
    regenOnly = [...wordings.keys()];
  }
}

/** Speaks the lines in a language, whichever shows. */
export async function generateDub(
  language: string,
  languageCode: string,
  options: GenerateOptions = {},
): Promise<StepEnd> {
  const { jobId, segments, recovery, quality } = dubSession.getState();
  if (!jobId || segments.length === 0 || recovery) return 'cancelled';
  const target = { language, code: languageCode };
  if (!currentBatch()) patch({ languagesLeft: undefined });
  const release = beginAppActivity('synthesis');
  try {
    return await run('generating', async (signal) => {
      try {
        await (quality === 'agent' ? renderFitting : render)(jobId, target, options, signal);
        patch({ phase: 'done', taskId: null });
      } finally {
        patch({ agentPass: undefined });
      }
    });
  } finally {
    release();
  }
}

export interface IncrementalPlan {
  /** Lines that have changed since they were spoken. */
  stale: string[];
  fresh: string[];
  /** How many lines are still heard, and gone. */
  removed: number;
}

/** Which lines would be heard otherwise if the dub were made now. Null while nothing was spoken in this language. */
export async function planDubIncremental(languageCode: string, signal?: AbortSignal): Promise<IncrementalPlan | null> {
  const session = dubSession.getState();
  const { segments, fingerprintsByLang, jobId } = session;
  const hashes = fingerprintsByLang[languageCode] ?? {};
  if (segments.length === 0 || Object.keys(hashes).length === 0) return null;
  const json = {
    segments: segments.map((line) => ({ id: line.id, ...spokenLine(line, languageCode) })),
    stored_hashes: hashes,
    lang: languageCode,
    job_id: jobId ?? undefined,
    ...mannerOf(session),
  };
  const plan = await apiJson(toolRoutes.changedLines, { json, signal });
  const existing = new Set(dubSession.getState().segments.map(({ id }) => id));
  const known = (ids: unknown) => (Array.isArray(ids) ? ids.map(String).filter((id) => existing.has(id)) : []);
  // Older backends don't tell.
  const removed = plan.removed ?? Object.keys(hashes).filter((id) => !existing.has(id));
  return { stale: known(plan.stale), fresh: known(plan.fresh), removed: removed.length };
}

/**
 * Has made what is missing of a translation: the rest may be corrected by hand. What a finished dub says in the source's words
 * does so because somebody wanted it.
 */
async function ensureTranslated({ code }: DubTarget, provider?: string): Promise<StepEnd> {
  const { segments, tracks } = dubSession.getState();
  if (tracks.includes(code) || untranslatedLines(segments, code).length === 0) return 'complete';
  return provider ? translateDub(code, provider, { only: 'missing' }) : 'failed';
}

/** Translates where it is needed and speaks, one language after the other. Ends as `runBatch` does. */
export const generateDubBatch = (targets: readonly DubTarget[], provider?: string): Promise<string[] | null> =>
  runBatch(
    targets,
    async (target, stopped) => {
      const end = await ensureTranslated(target, provider);
      return end !== 'complete' || stopped() ? end : generateDub(target.lang, target.code);
    },
    ({ tracks }) => (tracks.length > 0 ? 'done' : 'editing'),
  );
