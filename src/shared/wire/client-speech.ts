import * as v from 'valibot';
import { number } from './fields.ts';

/** How fast a program may have speech, where 1 is usual. */
export const clientSpeed = /* @__PURE__ */ v.pipe(number, v.minValue(0.25), v.maxValue(4));

/** What programs outside the application can have sound as. */
export const SOUND_FORMATS = ['mp3', 'opus', 'aac', 'flac', 'wav', 'pcm'] as const;
export type SoundFormat = (typeof SOUND_FORMATS)[number];

/** Marks a recording that one speech backend hands on to another, which must write it down itself. */
export const HANDED_ON_HEADER = 'X-Kestrane-Handed-On';

/** How such a program gets a transcript as JSON: the words alone, or all that is known of them. */
export type ClientTranscript =
  | { text: string }
  | {
      task: 'transcribe';
      /** Empty where nobody knows it. */
      language: string;
      /** In seconds, like the times of the segments. */
      duration: number;
      text: string;
      segments: { id: number; start: number; end: number; text: string }[];
    };

export type ClientTranscriptEvent =
  | { type: 'transcript.text.delta'; delta: string }
  | { type: 'transcript.text.done'; text: string };
