/*
 * Sends lines to an agent through the bridge, part after part, and shows their progress as one run
 * among the translations. The run's id is the request id of every part, so streamed text finds its
 * log. Answers are gathered in order, and what has arrived survives a later failure.
 */
import type { DubTranslationRequest } from '#bridge/table.ts';
import type { DubTranslation } from '#shared/wire/agents.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { dubSession } from '../dub-session.ts';
import {
  appendTranslationLog,
  finishTranslationRun,
  startTranslationRun,
  updateTranslationRun,
} from '../translation-activity.ts';
import { agentParts } from './agent-parts.ts';

interface AgentAnswer {
  translations: DubTranslation['translations'];
  /** Why the lines that come after these have none. */
  failure?: Error;
}

/** Has an agent program on this machine translate, or fit lines to their time. It shows among the translations. */
export async function runLocalTranslationAgent(
  request: Omit<DubTranslationRequest, 'requestId'>,
  signal: AbortSignal,
  retry?: () => void,
): Promise<AgentAnswer> {
  const agents = getBridge()?.repair;
  if (!agents?.translate) throw new Error('LOCAL_TRANSLATION_AGENT_UNAVAILABLE');
  const stop = () => void agents.stopTranslation().catch(() => undefined);
  // A listener added to a signal that is already aborted never fires, so this case is handled by
  // hand, before a run is started.
  if (signal.aborted) stop();
  signal.throwIfAborted();
  const { agent, purpose, targetLanguage: target, segments } = request;
  const rows = segments.map(({ id, sourceText: source }) => ({ id, source }));
  const run = startTranslationRun({
    jobId: dubSession.getState().jobId ?? '',
    agent,
    target,
    purpose,
    rows,
    retry,
  });
  const unsubscribe = agents.onTranslationEvent(({ requestId, text }) => {
    if (requestId === run) appendTranslationLog(run, text);
  });
  signal.addEventListener('abort', stop, { once: true });
  const translations: AgentAnswer['translations'] = [];
  try {
    for (const part of agentParts(segments)) {
      const answer = await agents.translate({ ...request, segments: part, requestId: run });
      signal.throwIfAborted();
      translations.push(...answer.translations);
      // Built from all answers so far, since `rows` holds no texts: with the latest part alone,
      // the lines of earlier parts would go blank again.
      const texts = new Map(translations.map(({ id, text }) => [id, text]));
      updateTranslationRun(run, { rows: rows.map((row) => ({ ...row, text: texts.get(row.id) })) });
    }
    finishTranslationRun(run, 'complete');
    return { translations };
  } catch (error) {
    if (signal.aborted) finishTranslationRun(run, 'cancelled');
    else finishTranslationRun(run, 'failed', describeError(error));
    // If the third of three parts fails, the lines of the first two are returned with the failure.
    // A cancel, or a failure before any line came back, throws instead.
    if (signal.aborted || translations.length === 0) throw error;
    return { translations, failure: error as Error };
  } finally {
    unsubscribe();
    signal.removeEventListener('abort', stop);
  }
}
