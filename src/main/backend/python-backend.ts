import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Build } from '#main/life/build-facts.ts';

/** Whether the folder holds the sources of a backend that a Python can run. */
export const hasPythonBackend = (folder: string): boolean => existsSync(join(folder, 'backend/main.py'));

/** The checkout that the application runs from, where it holds such sources itself, and not a folder above it. */
export function backendCheckout({ folders, resources }: Pick<Build, 'folders' | 'resources'>): string | undefined {
  const checkout = dirname(dirname(folders.page));
  return resources === undefined && hasPythonBackend(checkout) ? checkout : undefined;
}
