import { GIB } from '#shared/utils/sizes.ts';

/** How long a backend may take until it answers. Slow machines get twice the time. */
export function startupBudgetMs(setting: string | undefined, machine: { cpus: number; memory: number }): number {
  const seconds = setting?.trim() ? Number(setting) : Number.NaN;
  if (Number.isFinite(seconds) && seconds >= 0) return seconds * 1000;
  return machine.cpus <= 4 || machine.memory <= 8 * GIB ? 600_000 : 300_000;
}

/** A backend that keeps printing is still working on its start: it gets more time, up to three budgets. */
export function readinessDeadline(startedAt: number, budgetMs: number, lastOutputAt: number | undefined): number {
  const deadline = startedAt + budgetMs;
  if (lastOutputAt === undefined) return deadline;
  return Math.min(Math.max(deadline, lastOutputAt + budgetMs / 2), startedAt + 3 * budgetMs);
}
