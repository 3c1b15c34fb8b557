import type { LongformDraft } from '#page/lib/longform/draft.ts';

const HEARD = ['lines', 'cast', 'voice', 'language', 'voiceCast', 'overrides', 'globalSpeed'] as const;

/** Whether a story still sounds as it did when something was made of it. */
export const isSameSound = (made: LongformDraft, now: LongformDraft): boolean =>
  HEARD.every((field) => made[field] === now[field]);
