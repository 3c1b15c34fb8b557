import type { ComponentType } from 'react';
import type { ReferenceTranscript } from './use-reference-transcript.ts';

interface ReferencePanelProps {
  /** Offers the ways to a clip only, whatever is chosen. */
  setup?: boolean;
  hideSave?: boolean;
  transcription?: ReferenceTranscript;
}

/** The voice sample in use: a clip or a saved voice, with its transcript and style. */
export const ReferencePanel: ComponentType<ReferencePanelProps> = () => null;
