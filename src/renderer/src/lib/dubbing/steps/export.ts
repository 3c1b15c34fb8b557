import * as exportRoutes from '#shared/wire/routes/dub/exports.ts';
import { ApiError } from '#page/lib/api/api-error.ts';
import { apiFetch, fetchAddress } from '#page/lib/api/client.ts';
import { apiPath } from '#page/lib/api/urls.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { saveExport, saveLocalFile } from '#page/lib/files/save.ts';
import { tellSaved } from '#page/lib/files/tell-saved.ts';
import { translationTargetCode } from '#page/lib/languages/language-codes.ts';
import { dubLocked } from '../dub-lock.ts';
import { dubSession, patch } from '../dub-session.ts';
import type { DubExportOptions } from '../export-preferences.ts';
import { transcriptSyncBody, type DubExportRequest } from '../export-request.ts';

export function setDubExportPreferences(value: DubExportOptions): void {
  if (!dubLocked()) patch({ exportOptions: { ...dubSession.getState().exportOptions, ...value } });
}

/** The backend makes subtitles from the lines that it knows: it gets those of this track as they are now. */
export async function syncDubTranscript(track: string): Promise<void> {
  const { jobId, segments, tracks, target } = dubSession.getState();
  if (!jobId) return;
  const dubbed = tracks.length > 0;
  const json = transcriptSyncBody(segments, dubbed ? track : translationTargetCode(target), dubbed);
  try {
    await apiFetch(exportRoutes.keepLines, { path: { id: jobId }, json });
  } catch (error) {
    // Some backends have no words for a dub but those that it speaks, and refuse others each in their way.
    const isRefused = error instanceof ApiError && error.status >= 400 && error.status < 500;
    if (!dubbed || !isRefused) throw error;
  }
}

/** Has the host ask where to; outside the application's window the file is downloaded. */
export async function saveDubExport({ path, name }: DubExportRequest): Promise<void> {
  if (getBridge()) tellSaved(await saveExport(apiPath(path), name));
  else await saveLocalFile(await (await fetchAddress(path)).blob(), name);
}
