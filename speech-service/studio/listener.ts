/*
 * Tells whether speech can be understood at all, and hires a local listener from the chosen
 * weights. An outside engine needs only a configured server, while opening a listener depends on
 * weights alone, so openLiveEar turns to the server before it gets here.
 */
import { OUTSIDE_ASR_ENGINE } from '#shared/utils/models-and-engines.ts';
import { listening, type Listening } from '../engines/availability.ts';
import { LISTENER } from '../models/catalogue.ts';
import type { HiredListener } from '../native/ports.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { say } from '../texts.ts';

export const canListen = (service: Service, { engine, weights } = listening(service)): boolean =>
  engine === OUTSIDE_ASR_ENGINE ? service.transcriptionServer.configured : weights !== undefined;

/** Refuses where nothing here understands speech. */
export async function openListener(
  service: Service,
  { weights }: Listening,
  signal: AbortSignal,
  live?: { isAwaited: () => boolean },
): Promise<HiredListener> {
  if (!weights) {
    const { repo_id, label, megabytes } = LISTENER;
    // The refusal carries the model to install, its size turned from megabytes: 1536 become 1.5.
    throw new Refusal(409, {
      error: 'asr_model_missing',
      recommended: { repo_id, label, size_gb: megabytes / 1024 },
      message: say('No model that recognises speech is installed'),
    });
  }
  return service.engines.listener(weights, signal, live);
}
