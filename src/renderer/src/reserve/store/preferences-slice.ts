/*
 * Holds preferences and the ways to change them. Plain ones get their setters from fieldSetters,
 * while the three for dictation go to the backend through one shared function. Reduced motion is
 * also written to the root element of the page, outside the store. The dictation settings are
 * fetched through the query client, and the store only notes that this has been tried.
 */
import { dismissNote } from '#page/app/notices/dismissed-notes.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { changeDictation, dictationPrefsQuery } from '#page/lib/dictation/dictation-selection.ts';
import type { DictationPrefs } from '#shared/wire/dictation.ts';
import type { KeptElsewhere } from './kept-elsewhere.ts';
import { fieldSetters, type SetState } from './slice.ts';

/**
 * A key added here gets its setter by name: autoPlayPreview gives setAutoPlayPreview, which takes
 * a value or a function of the current one.
 */
const plain = {
  glossaryVisible: true,
  showHeaderLiveStats: false,
  whatsNewSeenVersion: null as string | null,
  autoPlayPreview: true,
  langPromptSeen: false,
};

const initial = {
  ...plain,
  dictationLoaded: false,
  localeChosen: false,
  reduceMotion: false,
};

type PrefsState = typeof initial & KeptElsewhere;

export function createPrefsSlice(set: SetState<PrefsState>, get: () => PrefsState) {
  /** Shows the new value at once, and the old one again when the backend does not take it. */
  const sendDictation =
    <Key extends 'dictationEnabled' | 'dictationMode' | 'dictationModelId'>(key: Key, field: keyof DictationPrefs) =>
    async (value: PrefsState[Key]): Promise<void> => {
      // Must be read before the new value is set, as the catch puts it back.
      const before = get()[key];
      set({ [key]: value });
      try {
        await changeDictation({ [field]: value });
      } catch {
        set({ [key]: before });
      }
    };

  return {
    ...initial,
    ...fieldSetters(plain, set),
    setLocale: (locale: string) => set({ locale, localeChosen: true }),
    dismissNotification: dismissNote,
    setReduceMotion(reduceMotion: boolean) {
      set({ reduceMotion });
      if (reduceMotion) document.documentElement.dataset['motion'] = 'reduce';
      else delete document.documentElement.dataset['motion'];
    },
    setDictationEnabled: sendDictation('dictationEnabled', 'enabled'),
    setDictationMode: sendDictation('dictationMode', 'mode'),
    setDictationModelId: sendDictation('dictationModelId', 'model_id'),
    async loadDictationPrefs(): Promise<boolean> {
      // Both outcomes become a boolean, so a failed fetch doesn't reject here; dictationLoaded
      // turns true either way.
      const answered = await queryClient.fetchQuery(dictationPrefsQuery).then(
        () => true,
        () => false,
      );
      set({ dictationLoaded: true });
      return answered;
    },
  };
}
