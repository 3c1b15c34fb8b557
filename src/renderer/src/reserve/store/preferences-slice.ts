import { queryClient } from '#page/lib/api/query-client.ts';
import { changeDictation, dictationPrefsQuery } from '#page/lib/dictation/dictation-selection.ts';
import type { DictationPrefs } from '#shared/wire/dictation.ts';
import type { KeptElsewhere } from './kept-elsewhere.ts';
import { fieldSetters, type SetState } from './slice.ts';

const plain = {
  glossaryVisible: true,
  showHeaderLiveStats: false,
  whatsNewSeenVersion: null as string | null,
  autoPlayPreview: true,
  langPromptSeen: false,
};

const MAX_DISMISSED = 50;

const FONT_STACKS: Record<string, string> = {
  system: '-apple-system, BlinkMacSystemFont, "Segoe UI", system-ui, sans-serif',
  serif: 'Georgia, "Times New Roman", serif',
  mono: 'ui-monospace, "SF Mono", "Cascadia Code", Menlo, Consolas, monospace',
  rounded: '"SF Pro Rounded", "Nunito", "Quicksand", system-ui, sans-serif',
  readable: '"Atkinson Hyperlegible", Verdana, system-ui, sans-serif',
};

const initial = {
  ...plain,
  dictationLoaded: false,
  dismissedNotificationIds: [] as string[],
  localeChosen: false,
  reduceMotion: false,
  font: 'default',
};

type PrefsState = typeof initial & KeptElsewhere;

export function createPrefsSlice(set: SetState<PrefsState>, get: () => PrefsState) {
  /** Shows the new value at once, and the old one again when the backend does not take it. */
  const sendDictation =
    <Key extends 'dictationEnabled' | 'dictationMode' | 'dictationModelId'>(key: Key, field: keyof DictationPrefs) =>
    async (value: PrefsState[Key]): Promise<void> => {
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
    dismissNotification: (id: string) =>
      set(({ dismissedNotificationIds: ids }) => ({
        dismissedNotificationIds: [...ids.filter((other) => other !== id), id].slice(-MAX_DISMISSED),
      })),
    setReduceMotion(reduceMotion: boolean) {
      set({ reduceMotion });
      if (reduceMotion) document.documentElement.dataset['motion'] = 'reduce';
      else delete document.documentElement.dataset['motion'];
    },
    setFont(font: string) {
      set({ font });
      const stack = Object.hasOwn(FONT_STACKS, font) ? FONT_STACKS[font] : undefined;
      if (stack) document.documentElement.style.setProperty('--font-sans', stack);
      else document.documentElement.style.removeProperty('--font-sans');
    },
    setDictationEnabled: sendDictation('dictationEnabled', 'enabled'),
    setDictationMode: sendDictation('dictationMode', 'mode'),
    setDictationModelId: sendDictation('dictationModelId', 'model_id'),
    async loadDictationPrefs(): Promise<boolean> {
      const answered = await queryClient.fetchQuery(dictationPrefsQuery).then(
        () => true,
        () => false,
      );
      set({ dictationLoaded: true });
      return answered;
    },
  };
}
