/** What programs outside the application can have sound as. */
export const SOUND_FORMATS = ['mp3', 'opus', 'aac', 'flac', 'wav', 'pcm'] as const;
export type SoundFormat = (typeof SOUND_FORMATS)[number];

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
