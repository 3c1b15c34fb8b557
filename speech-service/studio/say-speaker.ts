import { say } from '../texts.ts';

/** What somebody is called whose name isn't known, by their place among those who speak. */
export const saySpeaker = (at: number): string => say('Speaker {{number}}', { number: at + 1 });
