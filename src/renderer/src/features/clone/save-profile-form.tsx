import type { ComponentType } from 'react';
interface SaveProfileFormProps {
  file: File;
  onDone: () => void;
  /** Its transcript is being written: saving waits for it. */
  transcribing?: boolean;
  /** What takes the place of the composer's values. */
  metadata?: { refText?: string; instruct?: string; language?: string; seed?: number };
  selectOnSave?: boolean;
}

/** Saves a clip as a voice, under a name and with a picture. */
export const SaveProfileForm: ComponentType<SaveProfileFormProps> = () => null;
