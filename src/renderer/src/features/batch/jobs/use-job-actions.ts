/*
 * Cancels, deletes and retries jobs through one shared runner, act, which lets a single action
 * through at a time. A failure ends up as the error in the batch order, where the list shows it,
 * and a success refreshes the lists. Saving a dub stands outside that lock, though it reports
 * errors in the same place.
 */
import { useRef, useState } from 'react';
import type { BatchJob } from '#shared/wire/batch.ts';
import * as batchRoutes from '#shared/wire/routes/batch.ts';
import * as translatorRoutes from '#shared/wire/routes/translators.ts';
import { tr } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { deleteBatchJob, dubFile, refreshBatchJobs } from '#page/lib/backend/batch-jobs.ts';
import { saveExport } from '#page/lib/files/save.ts';
import { tellSaved } from '#page/lib/files/tell-saved.ts';
import { changeOrder } from '../order/order.ts';

/** What can be done with a job. One action runs at a time. */
export function useJobActions() {
  // The ref changes at once, while busyId reaches the buttons only with the next render. Two quick
  // clicks would both find busyId null; the ref turns the second away.
  const running = useRef(false);
  const [busyId, setBusyId] = useState<string | null>(null);

  async function act(job: BatchJob, work: () => Promise<unknown>, describe: (message: string) => string) {
    if (running.current) return;
    running.current = true;
    setBusyId(job.id);
    changeOrder({ error: null });
    try {
      await work();
      // Not awaited, so the buttons unlock without waiting for the lists to reload.
      void refreshBatchJobs();
    } catch (error) {
      changeOrder({ error: describe(describeError(error)) });
    } finally {
      running.current = false;
      setBusyId(null);
    }
  }

  return {
    busyId,
    cancel: (job: BatchJob) =>
      act(
        job,
        () => apiJson(batchRoutes.cancel, { path: { id: job.id } }),
        (message) => tr('batch.cancel_failed', { message }),
      ),
    remove: (job: BatchJob) =>
      act(
        job,
        () => deleteBatchJob(job),
        (message) => tr('batch.delete_failed', { message }),
      ),
    /**
     * Brings first what the last try lacked. The voice counts where the one that was chosen is gone; languages can be
     * left out.
     */
    retry: (job: BatchJob, voice: string, without: readonly string[] = []) =>
      act(
        job,
        async () => {
          // The packs must be there before the job starts again. If installing fails, the error
          // leaves this function and the retry isn't sent.
          if (job.setup_required?.kind === 'argos_packs') {
            const { source_lang, target_langs } = job.setup_required;
            await apiJson(translatorRoutes.installPacks, { json: { source_lang, target_langs: [...target_langs] } });
          }
          await apiJson(batchRoutes.retry, {
            path: { id: job.id },
            query: {
              voice_id: job.voice_gone ? voice : undefined,
              without: without.length > 0 ? without.join(',') : undefined,
            },
          });
          // Decides which tab to open next. With langs es and fr, a finished es and fr left out,
          // nothing remains to be done and the view is "done". If fr isn't left out, it still has
          // to run and the view is "active".
          const isComplete = job.langs.every((code) => without.includes(code) || code in (job.outputs ?? {}));
          changeOrder({ view: isComplete ? 'done' : 'active' });
        },
        (message) => message,
      ),
  };
}

export async function downloadDub(job: BatchJob, language: string): Promise<void> {
  // Clears an earlier message first, so that one shown afterwards belongs to this download.
  changeOrder({ error: null });
  const { url, name } = dubFile(job, language);
  try {
    tellSaved(await saveExport(url, name));
  } catch (error) {
    changeOrder({ error: tr('clone.download_failed', { message: describeError(error) }) });
  }
}
