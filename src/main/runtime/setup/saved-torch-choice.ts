import { mkdirSync, readFileSync } from 'node:fs';
import { dirname } from 'node:path';
import type { RuntimeHost } from '#main/runtime/host.ts';
import {
  requestedVariant,
  rocmTorchApplies,
  TORCH_VARIANT,
  type TorchVariant,
} from '#main/runtime/install/torch-variant.ts';
import { replaceNow } from '#node/files/replace-whole.ts';
import { readSetting, withSetting } from '#shared/utils/shared-settings.ts';

/** The settings that host and backend share; each byte as one letter, for what is in there is mostly somebody else's. */
function readBytes(path: string): string {
  try {
    return readFileSync(path, 'latin1');
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return '';
    throw error;
  }
}

const savedValue = (settings: string) => (readSetting(settings, TORCH_VARIANT) ?? '').trim().toLowerCase();

function write(path: string, settings: string, variant: TorchVariant | null): void {
  mkdirSync(dirname(path), { recursive: true, mode: 0o700 });
  replaceNow(path, Buffer.from(withSetting(settings, TORCH_VARIANT, variant), 'latin1'), 0o600);
}

const warn = (what: string, error: unknown) => console.warn(`[setup] could not ${what}: ${(error as Error).name}`);

/** At the start, before anything asks for the choice. One that was given for this launch wins. */
export function applySavedTorchVariant(env: NodeJS.ProcessEnv, path: string): void {
  if (env[TORCH_VARIANT]?.trim()) return;
  try {
    const saved = savedValue(readBytes(path));
    if (saved) env[TORCH_VARIANT] = saved;
  } catch (error) {
    warn('read the saved torch choice', error);
  }
}

/** Keeps a choice the moment it is made: the installation that it begins may be continued by the next launch. */
export function saveTorchVariant(variant: TorchVariant, path: string): boolean {
  try {
    write(path, readBytes(path), variant);
    return true;
  } catch (error) {
    warn('save the torch choice', error);
    return false;
  }
}

/**
 * Once a runtime works: a build for AMD's cards is remembered, since the next launch would infer another one and install
 * anew. A choice that no longer holds is forgotten.
 */
export function rememberTorchVariant(host: Pick<RuntimeHost, 'env' | 'platform'>, path: string): void {
  const choice = requestedVariant(host);
  if (!choice) return;
  try {
    const settings = readBytes(path);
    const saved = savedValue(settings);
    if (choice === saved) return;
    if (choice === 'rocm') {
      if (rocmTorchApplies(host.platform)) write(path, settings, 'rocm');
    } else if (saved === 'rocm' || saved === 'cpu') write(path, settings, null);
  } catch (error) {
    warn('save the torch choice', error);
  }
}
