import { say } from '../texts.ts';

/** Of a chapter that has no title. Players show it. */
export const chapterName = (n: number): string => say('Chapter {{n}}', { n });
