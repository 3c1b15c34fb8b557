import type { BackendStatus, SetupProgress } from '#shared/wire/backend.ts';

const SILENCE_SECONDS = 45;
const STALL_HELP_SECONDS = 300;

/** Nothing arrives, however often the download was begun again meanwhile. */
export const downloadSilent = ({ silentSeconds = 0 }: SetupProgress): boolean => silentSeconds >= SILENCE_SECONDS;

/** Without any data for this long, somebody who waits wants help. The installation goes on all the same. */
export const setupStalled = ({ stage, setupProgress }: Pick<BackendStatus, 'stage' | 'setupProgress'>): boolean =>
  stage === 'installing' && (setupProgress?.silentSeconds ?? 0) >= STALL_HELP_SECONDS;
