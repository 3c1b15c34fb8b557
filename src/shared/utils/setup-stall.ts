import type { BackendStatus } from '#shared/wire/backend.ts';

const STALL_HELP_SECONDS = 300;

/** Without any data for this long, somebody who waits wants help. The installation goes on all the same. */
export const setupStalled = ({ stage, setupProgress }: Pick<BackendStatus, 'stage' | 'setupProgress'>): boolean =>
  stage === 'installing' && (setupProgress?.silentSeconds ?? 0) >= STALL_HELP_SECONDS;
