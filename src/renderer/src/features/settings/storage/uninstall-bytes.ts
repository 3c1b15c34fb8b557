/*
 * Chooses which targets an uninstall removes and adds up their sizes.
 */
import type { UninstallTarget } from '#shared/wire/maintenance.ts';

/**
 * Shared folders stay unless includeModels is set.
 */
export const chosenTargets = (targets: readonly UninstallTarget[], includeModels: boolean): UninstallTarget[] =>
  targets.filter(({ exists, shared }) => exists && (includeModels || !shared));

/**
 * Makes paths comparable as prefixes: C:\data\ becomes C:/data, which holds C:/data/models but not
 * C:/database.
 */
const keyOf = ({ path }: UninstallTarget) => path.replaceAll('\\', '/').replace(/\/$/, '');

/** What the cleanup frees: a folder in another one that goes too counts once. */
export function uninstallBytes(targets: readonly UninstallTarget[], includeModels: boolean): number {
  const chosen = chosenTargets(targets, includeModels);
  const keys = chosen.map(keyOf);
  return chosen
    .filter((_, at) => keys.indexOf(keys[at]!) === at && !keys.some((other) => keys[at]!.startsWith(`${other}/`)))
    .reduce((total, { size_bytes }) => total + size_bytes, 0);
}
