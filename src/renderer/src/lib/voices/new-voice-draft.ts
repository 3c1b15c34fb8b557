import { draftTexts, forgetDraft, hasDraft } from '../storage/use-draft.ts';

/** What is entered to save a sound as a voice. */
const FORMS = ['new-voice', 'new-voice-portrait'] as const;

export const hasNewVoiceDraft = (subject: string): boolean => FORMS.some((key) => hasDraft(key, subject));

/** The name that was entered for it. */
export const newVoiceName = (subject: string): string => draftTexts('new-voice', subject).name.trim();

/** For a clip or take that is gone. */
export function forgetNewVoice(subject: string): void {
  for (const key of FORMS) forgetDraft(key, subject);
}
