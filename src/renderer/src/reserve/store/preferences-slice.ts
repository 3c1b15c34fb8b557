import { apiJson, apiPost } from '#page/reserve/client/client.ts';
import { addressOf } from '#shared/wire/request.ts';
import * as dictationRoutes from '#shared/wire/routes/dictation.ts';
import { fieldSetters, type SetState } from './slice.ts';

const plain = {
  translateQuality: 'fast',
  autoGlossary: true,
  reflectPass: true,
  condenseSuggest: false,
  dualSubs: false,
  burnSubs: false,
  karaokeSubs: false,
  glossaryVisible: true,
  showHeaderLiveStats: false,
  timingStrategy: 'strict_slot',
  fitOptions: null as Record<string, unknown> | null,
  voiceMatch: 'per_line',
  dubLivePreview: false,
  whatsNewSeenVersion: null as string | null,
  autoPlayPreview: true,
  langPromptSeen: false,
};

/** The backend's own default, until the backend has answered. */
export const DEFAULT_DICTATION_MODEL_ID = 'sherpa-whisper-tiny';

const dictation = {
  dictationEnabled: true,
  dictationMode: 'toggle' as 'toggle' | 'hold',
  dictationModelId: DEFAULT_DICTATION_MODEL_ID,
};
type DictationState = typeof dictation;

const MAX_DISMISSED = 50;

const FONT_STACKS: Record<string, string> = {
  system: '-apple-system, BlinkMacSystemFont, "Segoe UI", system-ui, sans-serif',
  serif: 'Georgia, "Times New Roman", serif',
  mono: 'ui-monospace, "SF Mono", "Cascadia Code", Menlo, Consolas, monospace',
  rounded: '"SF Pro Rounded", "Nunito", "Quicksand", system-ui, sans-serif',
  readable: '"Atkinson Hyperlegible", Verdana, system-ui, sans-serif',
};

/** Takes from an answer only what is sound, so that none can leave dictation in a bad state. */
export function _dictationFromPrefs(answer: unknown): Partial<DictationState> {
  const { enabled, mode, model_id: modelId } = (answer ?? {}) as Record<string, unknown>;
  return {
    ...(typeof enabled === 'boolean' && { dictationEnabled: enabled }),
    ...((mode === 'toggle' || mode === 'hold') && { dictationMode: mode }),
    ...(typeof modelId === 'string' && modelId && { dictationModelId: modelId }),
  };
}

const initial = {
  ...plain,
  ...dictation,
  dictationLoaded: false,
  dismissedNotificationIds: [] as string[],
  localeChosen: false,
  reduceMotion: false,
  font: 'default',
};

export function createPrefsSlice(set: SetState<typeof initial>, get: () => typeof initial) {
  /** Shows the new value at once, and the old one again when the backend does not take it. */
  const sendDictation =
    <Key extends keyof DictationState>(key: Key, field: string) =>
    async (value: DictationState[Key]): Promise<void> => {
      const before = get()[key];
      set({ [key]: value });
      try {
        set(_dictationFromPrefs(await apiPost(addressOf(dictationRoutes.changePrefs), { [field]: value })));
      } catch {
        set({ [key]: before });
      }
    };

  return {
    ...initial,
    ...fieldSetters(plain, set),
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
      const answer = await apiJson(addressOf(dictationRoutes.prefs)).then(
        (prefs) => ({ prefs }),
        () => null,
      );
      set({ ...(answer && _dictationFromPrefs(answer.prefs)), dictationLoaded: true });
      return answer !== null;
    },
  };
}
