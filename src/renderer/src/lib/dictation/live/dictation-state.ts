import type { DictationIssue } from './failure.ts';
import type { ShownWords } from './words.ts';

interface Heard extends ShownWords {
  /** Without a model for it, the words are a draft. */
  rough?: boolean | undefined;
  /** The model that was chosen, where another one has to listen in its place. */
  damagedModel?: string | undefined;
}

interface UnderWay {
  /** What the backend's model is doing while it isn't ready. */
  modelStage?: string | undefined;
  /** The connection broke. What is said meanwhile is kept, and sent once there is another one. */
  reconnecting?: boolean;
}

interface Failed {
  stage: 'error';
  issue: DictationIssue;
  /** Sound that didn't become words is kept, and can be listened to once more. */
  retryable: boolean;
  /** Why the microphone could not be opened, and what to do. */
  microphoneIssue?: string | undefined;
  /** The same by the browser's name for it. */
  microphoneFault?: string | undefined;
}

export type Ending = { stage: 'done' } | Failed;

type Stage =
  | { stage: 'idle' }
  | (UnderWay & { stage: 'starting' | 'transcribing' })
  | (UnderWay & { stage: 'recording'; paused: boolean })
  | Ending;

/** One of them. What only others have can be asked for, and is undefined. */
type OneOf<Any, Names extends PropertyKey = Any extends unknown ? keyof Any : never> = Any extends unknown
  ? Any & { [Name in Exclude<Names, keyof Any>]?: undefined }
  : never;

export type DictationState = Heard & OneOf<Stage>;

export const isListening = ({ stage }: DictationState): boolean => stage === 'starting' || stage === 'recording';
