import { apiJson } from '#page/lib/api/client.ts';
import * as generateRoutes from '#shared/wire/routes/generate.ts';
import type { GenerateBudgetReport } from '#shared/wire/takes.ts';

/** The backend's own limits for the phases of a take, in seconds. */
export const BACKEND_GENERATE_BUDGET_S = {
  modelLoad: 1200,
  queueWait: 1800,
  executionBase: 900,
  /** For engines that run in a process of their own. */
  sidecarGrace: 5,
  /** What a take gains at least that keeps reporting progress, and how many times its execution time. */
  progressExtensionCap: 1800,
  progressExtensionBudgets: 3,
  /** Up to so many characters cost no extra time; each `charsPerSecond` beyond them add a second. */
  freeChars: 1200,
  charsPerSecond: 40,
  cpuSecondsPerChar: 4,
  cpuAutoCap: 7200,
  /** How much longer a text may become when numbers and signs are written out. */
  textExpansionFactor: 16,
} as const;

export const CLIENT_MARGIN_S = 60;

type Raisable = 'modelLoad' | 'queueWait' | 'executionBase' | 'progressExtensionCap';

const isNumber = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value);

/**
 * After how long a take without an answer is given up: longer than the backend may rightly need, so that only one that
 * has gone silent is cut off.
 */
export function generateAbortMs(textLength = 0, reported: GenerateBudgetReport = {}): number {
  const built = BACKEND_GENERATE_BUDGET_S;
  const raised = (key: Raisable) => {
    const value = reported[key];
    return isNumber(value) ? Math.max(value, built[key]) : built[key];
  };
  const executionBase = raised('executionBase');
  const characters = Math.max(0, textLength) * built.textExpansionFactor;
  const byLength = executionBase + Math.max(0, characters - built.freeChars) / built.charsPerSecond;
  const onProcessor = Math.min(
    Math.max(byLength, built.cpuSecondsPerChar * characters),
    Math.max(built.cpuAutoCap, executionBase),
  );
  const ceiling = isNumber(reported.cpuAutoCeiling) ? reported.cpuAutoCeiling : 0;
  const execution = Math.max(byLength, onProcessor, ceiling) + built.sidecarGrace;
  const extension = Math.max(raised('progressExtensionCap'), built.progressExtensionBudgets * execution);
  return Math.ceil((raised('modelLoad') + raised('queueWait') + execution + extension + CLIENT_MARGIN_S) * 1000);
}

let report: GenerateBudgetReport = {};
let inFlight: Promise<void> | null = null;

async function read(isNewest: () => boolean): Promise<void> {
  try {
    const answer = await apiJson(generateRoutes.budget);
    if (isNewest() && typeof answer === 'object' && answer !== null) report = answer;
  } catch {
    // Older backends have no such address; what was known stays in force.
  }
}

/** Reads the limits again. Of several reads only the newest counts. */
export function primeGenerateBudget(): Promise<void> {
  const mine: Promise<void> = read(() => inFlight === mine).finally(() => {
    if (inFlight === mine) inFlight = null;
  });
  return (inFlight = mine);
}

export const reportedGenerateBudget = (): GenerateBudgetReport => report;
export const generateBudgetPending = (): boolean => inFlight !== null;

/** Waits for a read that is under way, but no longer than given. */
export async function generateBudgetSettled(timeoutMs: number): Promise<void> {
  if (!inFlight) return;
  let timer: ReturnType<typeof setTimeout> | undefined;
  await Promise.race([inFlight, new Promise((resolve) => (timer = setTimeout(resolve, timeoutMs)))]);
  clearTimeout(timer);
}
