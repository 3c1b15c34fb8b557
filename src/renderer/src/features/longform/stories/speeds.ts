import { isolate } from '#page/lib/format/isolate.ts';
import type { StoryTrack } from '#page/lib/longform/draft.ts';
import { figure } from '#page/lib/format/figure.ts';

export const SPEED_RANGE = { min: 0.5, max: 2, step: 0.05 };

export const speedText = (speed: number): string => isolate(`${figure(speed, 2)}×`);

/** Whether a line is read at a speed of its own, and not at the story's. */
export const hasOwnSpeed = (line: StoryTrack): line is StoryTrack & { speed: number } =>
  typeof line.speed === 'number' && line.speed > 0;

export const linesWithOwnSpeed = (lines: readonly StoryTrack[]): number => lines.filter(hasOwnSpeed).length;
