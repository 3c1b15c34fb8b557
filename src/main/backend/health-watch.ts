/*
 * Polls the backend at intervals and turns runs of bad answers into stage changes on the board.
 * Each round probes, adds the outcome to the miss count, and has the rules judge that count
 * against the stage the board shows after the probe. A good answer can bring a failed or
 * unresponsive backend back to ready. A remote backend that is gone stays under watch, while for
 * one of this computer the loop ends with the stage crashed.
 */
import { countMiss, judgeMisses, NO_MISSES } from './health-rules.ts';
import type { StagePatch } from './stage.ts';
import type { BackendSupervisor } from './supervisor.ts';
import { pause } from './timing.ts';

/** A remote backend that refused the credentials is asked about them again this rarely. */
const TICKS_BETWEEN_CREDENTIAL_CHECKS = 15;

/** Of one on another computer: whoever looks after that brings it back, and this one has only to notice. */
export const remoteAway = (url: string): StagePatch => ({
  managed: false,
  diagnosis: 'remote_unreachable',
  message: `Could not reach the configured remote backend at ${url}.`,
});

/** Asks a backend how it is, until another attempt begins or the backend of this computer is gone. */
export async function superviseHealth(supervisor: BackendSupervisor, attempt: AbortSignal): Promise<void> {
  const { link, board, timing } = supervisor;
  let misses = NO_MISSES;
  let healthyTicks = 0;
  while (await pause(timing.supervisionPoll, attempt)) {
    const { outcome } = await link.probe();
    // The attempt may have ended while the probe was waiting; its answer must then no longer
    // change the board.
    if (attempt.aborted) return;
    misses = countMiss(misses, outcome);
    const { stage, diagnosis, managed } = board.state;
    if (outcome === 'ok') {
      if (stage !== 'failed' && stage !== 'unresponsive') continue;
      // While credentials are refused, a healthy answer alone settles nothing: the first 14 are
      // passed over and the 15th goes on to markReady.
      if (diagnosis === 'auth_required' && ++healthyTicks < TICKS_BETWEEN_CREDENTIAL_CHECKS) continue;
      healthyTicks = 0;
      await supervisor.markReady(attempt, { message: undefined }, { watch: false });
      continue;
    }
    const ownProcessRuns = supervisor.process?.running ?? false;
    switch (judgeMisses(misses, { stage, managed, ownProcessRuns })) {
      case 'none':
        break;
      case 'unhealthy':
        board.setStage('failed', {
          diagnosis: 'unhealthy',
          message: `The backend at ${link.baseUrl} answers /health but reports that it is not healthy.`,
        });
        break;
      case 'busy':
        // Three refusals make a remote backend failed. If a timeout follows, the count is all 4,
        // refused 0, and the verdict turns to busy; this check then leaves the stage at failed.
        if (diagnosis !== 'remote_unreachable') board.setStage('unresponsive', busy(supervisor, ownProcessRuns));
        break;
      case 'gone': {
        if (link.remoteUrl !== null) {
          if (stage !== 'failed' || diagnosis !== 'remote_unreachable')
            board.setStage('failed', remoteAway(link.remoteUrl));
          break;
        }
        // Ending the process takes time. Should another attempt begin meanwhile, this signal is
        // aborted and the crash is not written over the newer state.
        const verdict = supervisor.newAttempt();
        await supervisor.endProcess({ announced: false });
        if (verdict.aborted) return;
        board.setStage('crashed', {
          message: managed
            ? `Backend stopped answering /health on port ${link.port}.`
            : `The external backend at ${link.baseUrl} stopped answering.`,
        });
        return;
      }
    }
  }
}

function busy({ link }: BackendSupervisor, own: boolean) {
  const goesOn = 'it is not answering health checks right now. This resolves on its own once the current job finishes.';
  if (own) return { message: `Backend is running but busy on port ${link.port}; ${goesOn}` };
  if (link.remoteUrl === null) {
    return { message: `The external backend at ${link.baseUrl} is running but busy; ${goesOn}` };
  }
  return {
    diagnosis: 'remote_unreachable' as const,
    message: `Cannot confirm connectivity to the remote backend at ${link.baseUrl}: its health checks are timing out (a network problem, or the server is busy). Retrying automatically.`,
  };
}
