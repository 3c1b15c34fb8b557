import { join } from 'node:path';
import { JsonFile } from '#main/files/json-file.ts';

/**
 * Makes the backend compute on the processor from its next start on. Only while it is down: it writes this file itself.
 * A file that cannot be understood is left alone, since it may hold settings that can still be saved.
 */
export async function pinComputeDeviceToCpu(dataDir: string): Promise<void> {
  const file = new JsonFile(join(dataDir, 'prefs.json'));
  const saved = file.read() ?? {};
  if (typeof saved !== 'object' || Array.isArray(saved)) {
    throw new Error('prefs.json is not a settings object');
  }
  const settings: Record<string, unknown> = { ...saved, compute_device: 'cpu' };
  // A device that was set for the backend's environment would win.
  delete settings['env.KESTRANE_DEVICE'];
  await file.write(settings);
}
