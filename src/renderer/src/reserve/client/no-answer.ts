/*
 * Turns a request that got no answer into one error with status 0 and a text for the user. It
 * tries the explanations in a fixed order: a crash marker, then a probe that says 'ready', then a
 * failed start with a reason, and last the general unreachable text. A crash or a failed start is
 * also announced as a window event before the error is returned.
 */
import { scrubText } from '#shared/utils/scrub.ts';
import { lastBackendContact } from '#page/lib/backend/contact.ts';
import { awaitBackendCrashMarker, crashAge, describeCrashExit } from './crash-marker.ts';
import type { LifecycleProbe } from './lifecycle.ts';
import { deploymentMode, unreachableBackendMessage } from './unreachable.ts';
import { DirectApiError } from './errors.ts';

const CRASH_WAIT = { waitMs: 4000, intervalMs: 1000 };

interface Attempts {
  /** What the last attempt failed with. */
  transport: string;
  started: number;
  attempts: number;
  /** The host's last word on the backend. */
  probe: LifecycleProbe;
  signal: AbortSignal | null | undefined;
}

const announce = (name: string, detail: unknown) => window.dispatchEvent(new CustomEvent(name, { detail }));

/** Explains a request that found no backend by the best that is known: a crash, a stuck job, a failed start. */
export async function explainNoAnswer({ transport, started, attempts, probe, signal }: Attempts): Promise<Error> {
  const record = {
    transport,
    mode: deploymentMode(),
    lastContactMs: lastBackendContact(),
    firstFailureTs: started,
    attempts,
  };
  // Asked before the probe is looked at: the probe was taken earlier and may still say 'ready' for
  // a backend that has crashed since. The wait is handed the caller's signal.
  const { crash } = await awaitBackendCrashMarker(undefined, { ...CRASH_WAIT, signal });
  if (crash) {
    announce('ks:backend-crashed', crash);
    return new DirectApiError(
      0,
      `The local Ondrelle backend crashed (${describeCrashExit(crash)}) ${crashAge(crash)} ago and is being restarted — this request could not reach it. Open the crash notice for the error output, or check Settings → Logs → Backend.`,
      record,
    );
  }
  if (probe.stage === 'ready') {
    return new DirectApiError(
      0,
      'The local Ondrelle backend is running but stopped responding. This usually means a job (a generation or a transcription) is stuck holding the engine — often a model too heavy for the available memory on this machine. Check Settings → Logs → Backend for the last thing it was doing; a smaller model or a lighter engine, both in Model Catalogue, is the usual fix. Restarting the app clears it for now.',
      record,
    );
  }
  // False for other stages and '' for a failure without words; both fall through to the general
  // text. The message is scrubbed here, before it goes into the event, the error and its detail.
  const startFailure = probe.stage === 'failed' && scrubText(probe.message).trim();
  if (startFailure) {
    announce('ks:backend-start-failed', { message: startFailure });
    return new DirectApiError(
      0,
      `The local Ondrelle backend could not start, so this request had nowhere to go. The app reported:\n\n${startFailure}\n\nOpen the details for the full output, or use Retry / Clean & Retry in Settings → Logs → Backend.`,
      { ...record, startFailure },
    );
  }
  return new DirectApiError(0, unreachableBackendMessage(), record);
}
