import { useQuery } from '@tanstack/react-query';
import type { PlainKey } from '#page/i18n/index.ts';
import * as foreignRoutes from '#shared/wire/foreign-routes.ts';
import type { ExportRecord } from '#shared/wire/projects.ts';
import * as exportRoutes from '#shared/wire/routes/exports.ts';
import { apiFetch, apiJson } from '../api/client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { useBackendReachable } from '../backend/status.ts';
import { getBridge } from '../bridge.ts';
import { isGuest } from '../guest.ts';

const STALE_MS = 30_000;

export const useExportHistory = () =>
  useQuery({
    queryKey: queryKeys.exportHistory,
    // Where files went on another computer is its owner's business.
    queryFn: ({ signal }) => (isGuest() ? [] : apiJson(exportRoutes.list, { signal })),
    staleTime: STALE_MS,
    enabled: useBackendReachable(),
  });

/** Empty when the record names no file. */
export const exportName = ({ filename, destination_path: path }: ExportRecord): string =>
  filename || path?.split(/[\\/]/).pop() || '';

const MODES: Readonly<Record<string, PlainKey>> = {
  audio: 'projects.export_audio',
  video: 'projects.export_video',
  clone: 'nav.clone',
  design: 'designWorkspace.title',
  dub: 'dubWorkspace.title',
  stories: 'projects.story',
  audiobook: 'audiobook.title',
};

/** What was exported, in words; null where the record doesn't tell, or tells it in a word of its own. */
export const exportMode = ({ mode }: ExportRecord): PlainKey | null =>
  mode && Object.hasOwn(MODES, mode) ? MODES[mode]! : null;

/** The file itself stays. */
export async function forgetExport(id: string): Promise<void> {
  await apiFetch(exportRoutes.forget, { path: { id } });
}

export async function revealExport(path: string): Promise<void> {
  const bridge = getBridge();
  if (bridge) await bridge.files.revealPath(path);
  else await apiJson(foreignRoutes.reveal, { json: { path } });
}
