import type { BridgeHandlers } from '#main/bridge/handlers.ts';
import type { DubTranslationEvent } from '#shared/wire/agents.ts';
import { TextBatch } from '../text-batch.ts';
import { translateByAgent, type AgentWork } from './translate.ts';

const LOG = { everyMs: 100, most: 250_000 };

/** Translations that the page asks for. It is told what the program prints meanwhile. */
export function translationHandlers(work: AgentWork, tell: (event: DubTranslationEvent) => void) {
  const stops = new Set<() => void>();
  const stopTranslation = () => stops.forEach((stop) => stop());
  return {
    async translate({ page }, request) {
      const { requestId } = request;
      const stopped = new AbortController();
      const stop = () => stopped.abort(new Error('Agent translation was stopped'));
      const log = new TextBatch((text) => tell({ requestId, text }), LOG);
      stops.add(stop);
      // Another document knows nothing of it, and could neither use nor stop it.
      const unwatch = [page.onNavigated(stop), page.onGone(stop)];
      try {
        const onOutput = requestId ? (text: string) => log.add(text) : undefined;
        return await translateByAgent(work, request, { signal: stopped.signal, ...(onOutput && { onOutput }) });
      } finally {
        for (const off of unwatch) off();
        log.flush();
        stops.delete(stop);
      }
    },
    stopTranslation,
  } satisfies BridgeHandlers['repair'];
}
