import type { DubSegment } from '#shared/wire/dubbing.ts';
import { apiFetch } from '#page/lib/api/client.ts';
import { apiPath } from '#page/lib/api/urls.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { saveExport, saveLocalFile } from '#page/lib/files/save.ts';
import { tellSaved } from '#page/lib/files/tell-saved.ts';
import { dubSession, patch, type DubExportOptions } from '../dub-session.ts';
import { transcriptSyncBody, type DubExportRequest } from '../export-request.ts';
import { dubStepPossible } from './run.ts';

export function setDubExportPreferences(value: DubExportOptions): void {
  const { recovery, exportOptions } = dubSession.getState();
  if (dubStepPossible() && !recovery) patch({ exportOptions: { ...exportOptions, ...value } });
}

/** Until there is a dub, the backend makes subtitles from the transcript that it knows: it gets the edited one. */
export async function syncDubTranscript(jobId: string, segments: readonly DubSegment[]): Promise<void> {
  const body = JSON.stringify(transcriptSyncBody(segments));
  const headers = { 'Content-Type': 'application/json' };
  await apiFetch(`/dub/sync-transcript/${encodeURIComponent(jobId)}`, { method: 'POST', headers, body });
}

/** Has the host ask where to; outside the application's window the file is downloaded. */
export async function saveDubExport({ path, name }: DubExportRequest): Promise<void> {
  if (getBridge()) tellSaved(await saveExport(apiPath(path), name));
  else await saveLocalFile(await (await apiFetch(path)).blob(), name);
}
