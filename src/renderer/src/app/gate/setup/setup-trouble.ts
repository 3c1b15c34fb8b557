import { setupStalled } from '#shared/utils/setup-stall.ts';
import type { BackendStatus } from '#shared/wire/backend.ts';

const setupFailed = ({ stage, message }: BackendStatus): boolean => stage === 'setup_required' && Boolean(message);

export const setupNeedsHelp = (status: BackendStatus): boolean => setupFailed(status) || setupStalled(status);

/** A failed download that a proxy or an antivirus program has most likely cut off. */
const CONNECTION_FAILURE =
  /cannot decrypt|error (?:reading a body|decoding response body)|connection (?:reset|timed out)/i;
export const setupConnectionError = (status: BackendStatus): boolean =>
  setupFailed(status) && CONNECTION_FAILURE.test(status.logTail.join('\n'));
