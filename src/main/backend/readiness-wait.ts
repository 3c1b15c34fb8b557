/*
 * Polls the backend until it answers well and marks it ready, or gives up once the deadline has
 * passed and sets the stage to failed. Both paths wait on other work while the shared stage may
 * move on, so the abort signal is checked again before a verdict is published.
 */
import { join } from 'node:path';
import { atMost } from '#node/at-most.ts';
import { scrubText } from '#shared/utils/scrub.ts';
import { readLogTail, type LogTail } from './log-tail.ts';
import { startupTimeoutMessage } from './messages.ts';
import { readinessDeadline } from './readiness.ts';
import type { BackendSupervisor, OwnProcess } from './supervisor.ts';
import { pause } from './timing.ts';

/** Waits until the backend answers that it is well, or until its time is over. */
export async function waitUntilReady(
  supervisor: BackendSupervisor,
  attempt: AbortSignal,
  budgetMs: number,
): Promise<void> {
  const { link, board, log, timing } = supervisor;
  const { stage } = board.state;
  const startedAt = Date.now();
  do {
    const { outcome } = await link.probe();
    // The probe took time: a late answer must not mark ready a backend whose stage has changed
    // since.
    if (attempt.aborted || board.state.stage !== stage) return;
    if (outcome === 'ok') {
      await supervisor.markReady(attempt, { message: undefined }, { watch: true });
      return;
    }
    // Worked out anew after each failed probe, as output moves it. With a budget of 300 s and the
    // last output at 290 s, the wait ends at 440 s, and at 900 s at the latest.
    if (Date.now() > readinessDeadline(startedAt, budgetMs, log.lastOutputAt)) {
      return await giveUp(supervisor, budgetMs);
    }
  } while ((await pause(timing.readinessPoll, attempt)) && board.state.stage === stage);
}

async function giveUp(supervisor: BackendSupervisor, budgetMs: number): Promise<void> {
  const { link, board, log, process } = supervisor;
  const verdict = supervisor.newAttempt();
  const lastOutput = log.output.at(-1);
  // The file is read only for an own process that left no output.
  const logTail = process && !lastOutput ? await ownLogTail(process, supervisor.timing.logRead) : undefined;
  if (verdict.aborted) return;
  await supervisor.endProcess({ announced: false });
  if (verdict.aborted) return;
  board.setStage('failed', {
    message: startupTimeoutMessage(link.port, budgetMs, { owned: process !== undefined, lastOutput, log: logTail }),
  });
}

/** A backend that printed nothing may have written to its own log. A stalled disk must not hold up the verdict. */
async function ownLogTail({ env, startedAt }: OwnProcess, limitMs: number): Promise<LogTail> {
  const path = join(env['KESTRANE_DATA_DIR']!, 'kestrane.log');
  const nothing: LogTail = { path: scrubText(path), tail: [], stale: false };
  return (await atMost(limitMs, readLogTail(path, startedAt)).catch(() => undefined)) ?? nothing;
}
