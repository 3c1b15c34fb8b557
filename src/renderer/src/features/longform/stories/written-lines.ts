import type { StoryTrack } from '#page/lib/longform/draft.ts';
import { longformSession } from '#page/lib/longform/longform-session.ts';

/** The lines with the last letter typed. What stands beside the script is shown them a moment later. */
export const writtenLines = (): readonly StoryTrack[] => longformSession.getState().drafts.stories.lines;
