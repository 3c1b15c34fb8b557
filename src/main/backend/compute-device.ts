import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { replaceFile } from '#node/files/replace-file.ts';
import { isRecord } from '#shared/utils/parse-record.ts';

/**
 * Makes the backend compute on the processor from its next start on. Only while it is down: it writes this file itself.
 * A file that cannot be understood is left alone, since it may hold settings that can still be saved.
 */
export async function pinComputeDeviceToCpu(dataDir: string): Promise<void> {
  const path = join(dataDir, 'prefs.json');
  const text = await readFile(path, 'utf8').catch((error: NodeJS.ErrnoException) => {
    if (error.code === 'ENOENT') return '';
    throw error;
  });
  const saved = text.trim() ? ((JSON.parse(text) as unknown) ?? {}) : {};
  if (!isRecord(saved)) throw new Error('prefs.json is not a settings object');
  const settings: Record<string, unknown> = { ...saved, compute_device: 'cpu' };
  // A device that was set for the backend's environment would win.
  delete settings['env.KESTRANE_DEVICE'];
  await replaceFile(path, `${JSON.stringify(settings, null, 2)}\n`, { mode: 0o600 });
}
