import { cloneSettingsStore, patchCloneSettings } from '#page/lib/clone-settings.ts';
import { spokenLanguage } from '#page/lib/transcripts/transcript-language.ts';
import { noteReplacedScript } from './replaced-script.ts';

/** Hands the words of a recording to a cloned voice. The script that stood there can be brought back. */
export function speakTranscript(words: string, language: string): void {
  const { text, language: languageBefore } = cloneSettingsStore.getState();
  const spoken = spokenLanguage(language);
  noteReplacedScript({ before: { text, language: languageBefore }, after: words });
  patchCloneSettings({ text: words, ...(spoken && { language: spoken }) });
}
