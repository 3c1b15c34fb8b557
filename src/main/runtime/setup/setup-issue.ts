import { RuntimeLaunchRefusedError } from '#main/backend/launch-refusal.ts';
import type { SetupFacts } from '#main/backend/setup-facts.ts';
import type { RunError } from '#main/runtime/runner.ts';

const ISSUES: Readonly<Record<string, SetupFacts['setupIssue']>> = {
  ENOSPC: 'space',
  MISSING_SYSTEM_LIBRARY: 'missing_system_library',
  OUTDATED_SYSTEM_LIBRARY: 'outdated_system_library',
  RUNTIME_FILES_LOCKED: 'files_locked',
  EACCES: 'access',
  EPERM: 'access',
  EROFS: 'access',
};

/** A program that fails for such a reason only tells it in its output. */
const PROGRAMS_WORDS: readonly [RegExp, SetupFacts['setupIssue']][] = [
  [/no space left on device|not enough space on the disk|os error (?:28|112)\b/i, 'space'],
  [/permission denied \(os error 13\)|read-only file system|access is denied\. \(os error 5\)/i, 'access'],
];

/** The failures that have a remedy of their own on the set-up screen. */
export function setupIssueOf(error: unknown): SetupFacts['setupIssue'] {
  if (error instanceof RuntimeLaunchRefusedError) return undefined;
  const { code, stderr = '' } = (error ?? {}) as RunError;
  if (typeof code === 'string') return ISSUES[code];
  return PROGRAMS_WORDS.find(([words]) => words.test(stderr))?.[1];
}
