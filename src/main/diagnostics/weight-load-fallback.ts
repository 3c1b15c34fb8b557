import { describeExitCode, isNativeFaultExit } from '#shared/utils/native-exit.ts';
import type { CrashRecord } from '#shared/wire/backend.ts';

const VARIABLE = 'HF_DEACTIVATE_ASYNC_LOAD';
const LOADER_FRAME =
  /transformers[\\/](?:.*[\\/])?core_model_loading\.py", line \d+ in (?:_materialize_copy|_job|spawn_materialize)$/;

/**
 * After a crash inside the threaded loader of model weights, the next start loads them one at a time: slower, but it
 * gets there. Returns the sentence for the log when it changed the environment; a value the user set stands.
 */
export function applyWeightLoadFallback(
  environment: Record<string, string | undefined>,
  records: readonly CrashRecord[],
): string | undefined {
  if (environment[VARIABLE] !== undefined) return undefined;
  const crash = records.find(
    (record) => isNativeFaultExit(record) && faultingThread(record.logTail).some((line) => LOADER_FRAME.test(line)),
  );
  if (!crash) return undefined;
  environment[VARIABLE] = '1';
  const exit = describeExitCode(crash.exitCode, crash.signal ?? 'unknown');
  return `A previous backend crashed natively (${exit}) inside the threaded model weight loader; loading model weights one at a time (${VARIABLE}=1).`;
}

function faultingThread(lines: readonly string[]): string[] {
  const trimmed = lines.map((line) => line.trim());
  const start = trimmed.findIndex((line) => line.startsWith('Current thread '));
  if (start < 0) return [];
  const end = trimmed.findIndex((line, index) => index > start && line.startsWith('Thread '));
  return trimmed.slice(start + 1, end < 0 ? undefined : end);
}
