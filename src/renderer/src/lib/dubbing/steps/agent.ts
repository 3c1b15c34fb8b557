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

/** Has an agent program on this machine translate, or fit lines to their time. It shows among the translations. */
export async function runLocalTranslationAgent(
  request: Omit<DubTranslationRequest, 'requestId'>,
  signal: AbortSignal,
  retry?: () => void,
): Promise<DubTranslation> {
  const agents = getBridge()?.repair;
  if (!agents?.translate) throw new Error('LOCAL_TRANSLATION_AGENT_UNAVAILABLE');
  const stop = () => void agents.stopTranslation().catch(() => undefined);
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
  try {
    const answer = await agents.translate({ ...request, requestId: run });
    signal.throwIfAborted();
    const texts = new Map(answer.translations.map(({ id, text }) => [id, text]));
    updateTranslationRun(run, { rows: rows.map((row) => ({ ...row, text: texts.get(row.id) })) });
    finishTranslationRun(run, 'complete');
    return answer;
  } catch (error) {
    if (signal.aborted) finishTranslationRun(run, 'cancelled');
    else finishTranslationRun(run, 'failed', describeError(error));
    throw error;
  } finally {
    unsubscribe();
    signal.removeEventListener('abort', stop);
  }
}
