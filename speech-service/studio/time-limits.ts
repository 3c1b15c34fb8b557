import type { SystemInfo } from '#shared/wire/system-info.ts';
import type { Environment } from '../outside/environment.ts';
import { Refusal } from '../refusal.ts';
import { say } from '../texts.ts';

/** The user's own limits for the work on one take. This service works on the processor alone, so that one holds here. */
const GPU = { name: 'KESTRANE_GENERATE_TIMEOUT_S', usual: 900 };
const CPU = { name: 'KESTRANE_CPU_GENERATE_TIMEOUT_S', usual: 7200 };
const LONGEST_S = 21_600;

function secondsOf(environment: Environment, { name, usual }: typeof GPU): number {
  const seconds = Number(environment.get(name));
  return seconds > 0 && seconds <= LONGEST_S ? seconds : usual;
}

type TimeLimits = Pick<
  SystemInfo,
  | 'generate_timeout_s'
  | 'generate_timeout_shadowed'
  | 'cpu_generate_timeout_s'
  | 'cpu_generate_timeout_shadowed'
  | 'generate_timeout_restart_required'
>;

export const describeTimeLimits = (environment: Environment): TimeLimits => ({
  generate_timeout_s: secondsOf(environment, GPU),
  generate_timeout_shadowed: environment.isShadowed(GPU.name),
  cpu_generate_timeout_s: secondsOf(environment, CPU),
  cpu_generate_timeout_shadowed: environment.isShadowed(CPU.name),
  generate_timeout_restart_required: false,
});

/** Ends the work on a take that needs longer than the user allows. */
export async function withinTimeLimit<Result>(
  environment: Environment,
  signal: AbortSignal,
  work: (signal: AbortSignal) => Promise<Result>,
): Promise<Result> {
  const seconds = secondsOf(environment, CPU);
  const limit = AbortSignal.timeout(seconds * 1000);
  try {
    return await work(AbortSignal.any([signal, limit]));
  } catch (error) {
    if (!limit.aborted || signal.aborted) throw error;
    throw new Refusal(
      504,
      say('The take needed longer than the {{seconds}} s that Settings → Performance allows', { seconds }),
    );
  }
}
