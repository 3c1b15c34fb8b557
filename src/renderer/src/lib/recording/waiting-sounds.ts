import { keptFile, keptFiles } from '../storage/kept-files.ts';
import type { DraftKey } from '../storage/stored-keys.ts';

/** Whole recordings that exist nowhere else, until what they were made for is done or nobody wants them. */
export function waitingSounds(key: Extract<DraftKey, `waiting-${string}`>) {
  const kept = keptFiles(key, keptFile);
  return {
    getAll: (): File[] => kept.getAll().map(({ file }) => file),
    useAll: (): File[] => kept.useAll().map(({ file }) => file),
    keep: (file: File): void => kept.keep({ id: crypto.randomUUID(), file }),
    /** Others than waiting sounds are left alone. */
    letGo(file: File): void {
      const waiting = kept.getAll().find((one) => one.file === file);
      if (waiting) kept.letGo(waiting);
    },
  };
}

/** To be written down. */
export const waitingSpeech = waitingSounds('waiting-speech');
