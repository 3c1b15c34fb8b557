import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { cloneSettingsStore } from '#page/lib/clone-settings.ts';
import { referenceStore, selectCloneProfile } from '#page/lib/voices/reference-clip.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import { noteReplacedScript } from '../composer/replaced-script.ts';

/** Has a saved voice speak. What was typed about the one before can be brought back; an unsaved clip keeps it itself. */
export function chooseCloneVoice(voice: VoiceProfile): void {
  const { text, selectedProfileId, refText, instruct } = cloneSettingsStore.getState();
  const voices = queryClient.getQueryData<VoiceProfile[]>(queryKeys.profiles);
  const before = voices?.find(({ id }) => id === selectedProfileId);
  const isTyped = (words: string, saved = '') => words.trim() !== '' && words !== saved;
  const hasNotes = isTyped(refText, before?.ref_text ?? '') || isTyped(instruct, before?.instruct ?? '');
  if (hasNotes && !referenceStore.getState().file)
    noteReplacedScript({ before: { text, selectedProfileId, refText, instruct }, after: text, clip: null });
  selectCloneProfile(voice);
}
