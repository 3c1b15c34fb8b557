import type { ComponentType } from 'react';
import type { HistoryTake } from '#page/lib/takes/history.ts';

/** One earlier take: who spoke, the words, the sound and how it was made. */
export const TakeDetails: ComponentType<{ item: HistoryTake }> = () => null;
