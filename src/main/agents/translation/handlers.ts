import type { BridgeHandlers } from '#main/bridge/handlers.ts';
import type { DubTranslationEvent } from '#shared/wire/agents.ts';
import { TextBatch } from '../text-batch.ts';
import { translateByAgent, type AgentWork } from './translate.ts';

const LOG = { everyMs: 100, most: 250_000 };

/** Translations that the page asks for. It is told what the program prints meanwhile. */
export function translationHandlers(work: AgentWork, tell: (event: DubTranslationEvent) => void) {
  const stops = new Set<AbortController>();
  const stopTranslation = () => stops.forEach((stop) => stop.abort());
  return {
    async translate(_, request) {
      const { requestId } = request;
      const stop = new AbortController();
      const log = new TextBatch((text) => tell({ requestId, text }), LOG);
      stops.add(stop);
      try {
        const onOutput = requestId ? (text: string) => log.add(text) : undefined;
        return await translateByAgent(work, request, { signal: stop.signal, ...(onOutput && { onOutput }) });
      } finally {
        log.flush();
        stops.delete(stop);
      }
    },
    stopTranslation,
  } satisfies BridgeHandlers['repair'];
}
