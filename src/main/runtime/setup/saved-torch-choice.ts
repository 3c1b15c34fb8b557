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

/** The choice lies among the settings that host and backend share; every other line there is somebody else's. */
const ASSIGNMENT = /^\s*(?:export\s+)?KESTRANE_TORCH_VARIANT\s*=(.*)$/;

function readLines(path: string): string[] {
  let text: string;
  try {
    text = readFileSync(path, 'utf8');
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return [];
    throw error;
  }
  const lines = text.split(/\r?\n/);
  if (lines.at(-1) === '') lines.pop();
  return lines;
}

/** The last assignment counts. */
function savedValue(lines: readonly string[]): string {
  const value =
    lines
      .findLast((line) => ASSIGNMENT.test(line))
      ?.replace(ASSIGNMENT, '$1')
      .trim() ?? '';
  const quoted = /^(["'])(.*?)\1/.exec(value);
  return (quoted ? quoted[2]! : value.replace(/\s#.*$/, '')).trim().toLowerCase();
}

function writeLines(path: string, lines: readonly string[], variant?: TorchVariant): void {
  const kept = lines.filter((line) => !ASSIGNMENT.test(line));
  if (variant) kept.push(`${TORCH_VARIANT}=${variant}`);
  mkdirSync(dirname(path), { recursive: true, mode: 0o700 });
  replaceNow(path, kept.map((line) => `${line}\n`).join(''), 0o600);
}

const warn = (what: string, error: unknown) => console.warn(`[setup] could not ${what}: ${(error as Error).name}`);

/** At the start, before anything asks for the choice. One that was given for this launch wins. */
export function applySavedTorchVariant(env: NodeJS.ProcessEnv, path: string): void {
  if (env[TORCH_VARIANT]?.trim()) return;
  try {
    const saved = savedValue(readLines(path));
    if (saved) env[TORCH_VARIANT] = saved;
  } catch (error) {
    warn('read the saved torch choice', error);
  }
}

/** Keeps a choice the moment it is made: the installation that it begins may be continued by the next launch. */
export function saveTorchVariant(variant: TorchVariant, path: string): boolean {
  try {
    writeLines(path, readLines(path), variant);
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
    const lines = readLines(path);
    const saved = savedValue(lines);
    if (choice === saved) return;
    if (choice === 'rocm') {
      if (rocmTorchApplies(host.platform)) writeLines(path, lines, 'rocm');
    } else if (saved === 'rocm' || saved === 'cpu') writeLines(path, lines);
  } catch (error) {
    warn('save the torch choice', error);
  }
}
