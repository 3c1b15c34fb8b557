import type { Probe } from './health-probe.ts';
import { availableBackendPort } from './port-search.ts';
import { remoteAway } from './health-watch.ts';
import { waitUntilReady } from './readiness-wait.ts';
import type { BackendSupervisor } from './supervisor.ts';

export interface AttachOptions {
  budgetMs: number;
  /** Where the search begins; an earlier attempt may have moved on to another port. */
  configuredPort: number;
  /** The user's own command or port says where the backend listens, so no other port is looked for. */
  portIsFixed: boolean;
  /** Another program on the port is reported, not avoided. */
  keepTakenPort: boolean;
  /** Somebody else starts the backend. */
  external: boolean;
}

/** Looks for a backend that is there already. True: nothing is to be started. */
export async function attachToBackend(
  supervisor: BackendSupervisor,
  attempt: AbortSignal,
  { budgetMs, configuredPort, portIsFixed, keepTakenPort, external }: AttachOptions,
): Promise<boolean> {
  const { link, board } = supervisor;
  /** A backend that is there but not well yet is worth waiting for. */
  const attach = async ({ outcome, marked }: Probe) => {
    if (attempt.aborted) return true;
    if (outcome === 'ok') await supervisor.markReady(attempt, {}, { watch: true });
    else if (marked) void waitUntilReady(supervisor, attempt, budgetMs);
    return outcome === 'ok' || marked;
  };

  const first = await link.probe();
  if (attempt.aborted) return true;
  if (first.outcome !== 'ok' && link.remoteUrl !== null) {
    board.setStage('failed', remoteAway(link.remoteUrl));
    supervisor.watch(attempt);
    return true;
  }
  if (first.outcome !== 'ok' && external) {
    board.setStage('attaching', {
      message: `ONDRELLE_SKIP_BACKEND=1 — waiting for an external backend on port ${link.port}`,
    });
    void waitUntilReady(supervisor, attempt, Number.POSITIVE_INFINITY);
    return true;
  }
  if (await attach(first)) return true;
  if (link.port !== configuredPort) {
    link.port = configuredPort;
    if (await attach(await link.probe())) return true;
  }
  if (portIsFixed) return false;

  const port = await availableBackendPort({
    preferred: link.port,
    keepTaken: keepTakenPort,
    isBackend: async (candidate) => (await link.probe(candidate)).marked,
  });
  if (attempt.aborted) return true;
  if (port === link.port) return false;
  link.port = port;
  return await attach(await link.probe());
}
