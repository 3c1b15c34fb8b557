import { untrustedText } from '#page/lib/diagnostics/untrusted-text.ts';
import type { BackendStatus } from '#shared/wire/backend.ts';

/** What the agent is asked to do about a backend that isn't there. What programs printed goes along as data only. */
export function agentRequest({ stage, message, setupIssue }: BackendStatus): string {
  const diagnostic = message ? ` ${untrustedText('Backend diagnostic', message)}\n` : ' ';
  const limits = 'Do not clean reinstall or change user consent.';
  if (stage === 'setup_required')
    return (
      `Resume and repair the interrupted Ondrelle runtime setup. Current issue: ${setupIssue ?? 'unknown'}.${diagnostic}` +
      `Use the runtime setup of the host application, wait until it has finished and check that the backend is healthy. ${limits}`
    );
  return (
    `Restore the Ondrelle local backend. Current stage: ${stage}.${diagnostic}` +
    `Look at the backend status of the host application, restart the backend or resume its setup as needed, wait until it is ready and check that it is healthy. ${limits}`
  );
}
