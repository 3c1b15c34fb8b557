import type { BackendChange } from './changes.ts';
import type { TranscriptionResult } from './transcripts.ts';

export interface ChangeMessage {
  /** "ping" keeps the line from being taken for dead. */
  kind: BackendChange | 'ping';
}

/** What is told beside the sound of a text, whose samples have 16 bits. */
export type SpeechMessage =
  | { type: 'start'; sample_rate: number }
  | { type: 'done' }
  /** With the detail of a refusal. */
  | { type: 'error'; detail: unknown };

/** What is understood of somebody who dictates. */
export interface DictationMessage extends TranscriptionResult {
  type: 'status' | 'error' | 'partial' | 'final' | 'missed';
  /** What the model is doing; "ready" once it listens. */
  stage?: string;
  /** An utterance that has settled, or all of them at the end. */
  final_kind?: 'utterance' | 'summary';
  /** Where something was missed, in seconds of the connection. */
  start?: number;
  end?: number;
  /** There was speech, and the model could not make words of it. */
  model_silent?: boolean;
  /** The model that should listen, and can't: a file of it is damaged. */
  damaged_model?: string;
  /** Why it has failed. */
  detail?: unknown;
}

/** With echo cancellation each piece of sound begins with a byte that says whose it is. */
export const FRAME_KIND = { microphone: 0, playback: 1 } as const;

/** Said once nothing more is dictated. */
export const END_OF_DICTATION = 'EOF';
