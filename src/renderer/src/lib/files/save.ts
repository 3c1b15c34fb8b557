import * as v from 'valibot';
import { DOWNLOAD_FAILURE_MARKER, type DownloadFailure } from '#shared/utils/download-failure.ts';
import type { SaveAudioRequest, SaveDataRequest } from '#bridge/table.ts';
import { failureFrom, reasonOf } from '#shared/utils/known-failure.ts';
import { readKept, usually, wholeOrNull } from '#shared/utils/stored.ts';
import type { SaveResult } from '#shared/wire/files.ts';
import * as exportRoutes from '#shared/wire/routes/exports.ts';
import { tr } from '../../i18n/index.ts';
import { apiJson } from '../api/client.ts';
import { errorFromResponse } from '../api/error-from-response.ts';
import { queryClient } from '../api/query-client.ts';
import { beginAppActivity } from '../backend/activities.ts';
import { getBridge } from '../bridge.ts';
import { createObjectUrl, revokeObjectUrl } from './object-url.ts';
import { queryKeys } from '../api/query-keys.ts';

const messageOf = (error: unknown): string =>
  error instanceof Error ? error.message : typeof error === 'string' ? error : '';

const downloadFailure = v.object({
  status: v.pipe(v.number(), v.integer()),
  statusText: usually(v.string(), ''),
  body: usually(v.string(), ''),
});

/** The backend's own answer to a download that the host made, carried inside the host's error message. */
export function decodeDownloadFailure(error: unknown): DownloadFailure | null {
  const message = messageOf(error);
  const at = message.indexOf(DOWNLOAD_FAILURE_MARKER);
  if (at < 0) return null;
  return readKept(wholeOrNull(downloadFailure), message.slice(at + DOWNLOAD_FAILURE_MARKER.length));
}

/** The error that the same request would have given the page, or what the host said without the channel's name. */
async function saveError(error: unknown): Promise<Error> {
  const failure = decodeDownloadFailure(error);
  if (failure && failure.status >= 200 && failure.status <= 599) {
    const { status, statusText, body } = failure;
    // Some statuses allow no body, not even an empty one.
    return errorFromResponse(new Response(body || null, { status, statusText }));
  }
  const message = messageOf(error).replace(/^Error invoking remote method '[^']*': (?:\w*Error: )?/, '');
  if (message.startsWith('ENOENT')) return new Error(tr('clone.save_folder_gone'));
  if (message.startsWith('ENOSPC')) return new Error(tr('clone.save_disk_full'));
  return failureFrom(message, reasonOf(error));
}

async function saveThroughHost(save: () => Promise<SaveResult>): Promise<SaveResult> {
  const endActivity = beginAppActivity('saving');
  try {
    return await save();
  } catch (error) {
    throw await saveError(error);
  } finally {
    endActivity();
  }
}

/** The host asks where to and fetches the file itself. Null outside the window, as for all of these. */
export async function saveBackendFile(request: SaveAudioRequest): Promise<SaveResult | null> {
  const bridge = getBridge();
  return bridge && saveThroughHost(() => bridge.files.saveAudio(request));
}

export async function saveNativeData(request: SaveDataRequest): Promise<SaveResult | null> {
  const bridge = getBridge();
  return bridge && saveThroughHost(() => bridge.files.saveData(request));
}

const SOUND = /\.(?:aac|flac|m4a|m4b|mp3|ogg|opus|wav)$/i;
const PICTURE = /\.(?:mkv|mov|mp4|webm)$/i;

async function recordExport(path: string, suggestedName: string): Promise<void> {
  const record = {
    filename: path.split(/[\\/]/).pop() || suggestedName,
    destination_path: path,
    mode: SOUND.test(path) ? 'audio' : PICTURE.test(path) ? 'video' : 'file',
  } as const;
  try {
    await apiJson(exportRoutes.record, { json: record });
    await queryClient.invalidateQueries({ queryKey: queryKeys.exportHistory });
  } catch (error) {
    // The file is saved, which is what was asked for.
    console.warn('Could not record the completed export', error);
  }
}

function download(address: string, name: string): void {
  const link = document.createElement('a');
  link.href = address;
  link.download = name;
  link.click();
}

/** Saves a file of the backend and notes it in the history of exports. In a browser it is a download. */
export async function saveExport(
  url: string,
  suggestedName: string,
  otherForm?: SaveAudioRequest['otherForm'],
): Promise<SaveResult | null> {
  if (!getBridge()) download(url, suggestedName);
  const result = await saveBackendFile({ url, suggestedName, ...(otherForm && { otherForm }) });
  if (result && !result.canceled && result.path) await recordExport(result.path, suggestedName);
  return result;
}

/** Gives the browser time to read the file before its address goes. */
const DOWNLOAD_MS = 10_000;

/** Saves what the page itself has made: through the host's dialog, or as a download in a browser. */
export async function saveLocalFile(blob: Blob, suggestedName: string): Promise<SaveResult | { canceled: false }> {
  const saved = getBridge() && (await saveNativeData({ data: await blob.arrayBuffer(), suggestedName }));
  if (saved) return saved;
  const address = createObjectUrl(blob);
  if (!address) throw new Error('The file cannot be read');
  download(address, suggestedName);
  setTimeout(() => revokeObjectUrl(address), DOWNLOAD_MS);
  return { canceled: false };
}
