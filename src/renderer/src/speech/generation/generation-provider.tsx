import { useQueryClient } from '@tanstack/react-query';
import { createContext, use, useEffect, useMemo, useState, type ReactNode } from 'react';
import { useStore } from 'zustand';
import { tr } from '#page/i18n/index.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { cloneSettingsStore } from '#page/lib/clone-settings.ts';
import { isPresetOnly, useEngines, type EngineBackend } from '#page/lib/engines/engines.ts';
import { useTtsReadiness, type TtsReadiness } from '#page/lib/engines/tts-readiness.ts';
import { cachedTtsLanguagesSupported } from '#page/lib/languages/language-support.ts';
import { setWorkspace } from '#page/lib/layout/workspace-layout.ts';
import { useResolvedLicenceError } from '#page/lib/models/resolved-licence.ts';
import type { VoiceProfile } from '#page/lib/voices/profile-requests.ts';
import { referenceStore } from '#page/lib/voices/reference-clip.ts';
import { useCloneInputsReadiness, type CloneInputsBlocker } from './clone-readiness.ts';
import type { DesignTakeRequest } from './compose-take.ts';
import type { InstructVocabulary } from './generate-form.ts';
import { createTakeRun, type TakeRunState } from './take-run.ts';

export type CloneBlocker = CloneInputsBlocker | NonNullable<TtsReadiness>;
export type DesignBlocker = NonNullable<TtsReadiness> | 'design';

interface TakeReadiness {
  /** What stops a cloned take now; null: nothing. */
  cloneBlocker: CloneBlocker | null;
  designBlocker: DesignBlocker | null;
  /** The same for speaking again with a saved designed voice. */
  designBlockerFor: (voice?: VoiceProfile) => DesignBlocker | null;
  /** How the engine reads a style. */
  instructVocabulary: InstructVocabulary;
}

interface TakeActions {
  generate: () => void;
  generateDesign: (request: DesignTakeRequest) => void;
  cancel: () => void;
  clearError: () => void;
}

export interface GenerationController extends Omit<TakeRunState, 'cause'>, TakeReadiness, TakeActions {
  canGenerate: boolean;
  canGenerateDesign: boolean;
}

/** A designed voice with a sample speaks by that sample, and so needs an engine that clones. */
export const clonesSavedSample = (voice: VoiceProfile | undefined): boolean =>
  Boolean(voice && ((voice.is_locked && voice.locked_audio_path) || voice.ref_audio_path));

function useTakeReadiness(engine: EngineBackend | undefined): TakeReadiness {
  const inputs = useCloneInputsReadiness();
  const tts = useTtsReadiness();
  const clone = useTtsReadiness('clone');
  const cannotClone = engine?.supports_cloning === false;
  const designBlocker = engine?.supports_voice_design === false ? 'design' : tts;
  return useMemo(
    () => ({
      cloneBlocker: clone ?? inputs,
      designBlocker,
      designBlockerFor: (voice) =>
        clonesSavedSample(voice) ? (tts ?? (cannotClone ? 'cloning' : null)) : designBlocker,
      instructVocabulary: engine?.instruct_vocabulary ?? 'tags',
    }),
    [clone, inputs, designBlocker, tts, cannotClone, engine?.instruct_vocabulary],
  );
}

function useTakeActions({ cloneBlocker, designBlockerFor }: TakeReadiness, engine: EngineBackend | undefined) {
  const client = useQueryClient();
  const [run] = useState(createTakeRun);
  useEffect(() => run.cancel, [run]);
  useResolvedLicenceError(
    useStore(run.store, ({ cause }) => cause),
    run.clearError,
  );

  const actions = useMemo((): TakeActions => {
    function start(request?: DesignTakeRequest): void {
      const settings = cloneSettingsStore.getState();
      const reference = referenceStore.getState();
      const profiles = client.getQueryData<VoiceProfile[]>(queryKeys.profiles);
      const language = request?.language ?? settings.language;
      if (!cachedTtsLanguagesSupported(client, request ? 'tts' : 'clone', [language])) {
        run.refuse(tr('languagePicker.chooseSupported'));
        return;
      }
      const blocker = request ? designBlockerFor(profiles?.find(({ id }) => id === request.profileId)) : cloneBlocker;
      const hasVoice = settings.selectedProfileId || (reference.file?.size ?? 0) > 0 || isPresetOnly(engine);
      const ready = !blocker && (request ?? settings).text.trim() && (request || hasVoice);
      if (ready) void run.start({ request, settings, reference, engine, profiles });
      else if (cloneBlocker === 'reference') setWorkspace({ panel: 'voice' });
    }
    return { generate: () => start(), generateDesign: start, cancel: run.cancel, clearError: run.clearError };
  }, [client, run, cloneBlocker, designBlockerFor, engine]);
  return useMemo(() => ({ ...actions, store: run.store }), [actions, run]);
}

type Shared = TakeReadiness & ReturnType<typeof useTakeActions>;

const GenerationContext = createContext<Shared | null>(null);

/** One maker of takes for the whole page: a take, its progress and its failure outlast a change of workspace. */
export function GenerationProvider({ children }: { children: ReactNode }) {
  const { activeTts } = useEngines();
  const readiness = useTakeReadiness(activeTts);
  const actions = useTakeActions(readiness, activeTts);
  const shared = useMemo(() => ({ ...readiness, ...actions }), [readiness, actions]);
  return <GenerationContext value={shared}>{children}</GenerationContext>;
}

function useShared(): Shared {
  const shared = use(GenerationContext);
  if (!shared) throw new Error('GenerationProvider is required');
  return shared;
}

/** Everything about making takes. Whoever uses it is drawn ten times a second while one runs. */
export function useGenerateClone(): GenerationController {
  const { store, ...shared } = useShared();
  const { cause: _, ...state } = useStore(store);
  return {
    ...shared,
    ...state,
    canGenerate: !shared.cloneBlocker && !state.isGenerating,
    canGenerateDesign: !shared.designBlocker && !state.isGenerating,
  };
}

/** One thing of the take that runs or ran last, for those who need no more: they are drawn when it changes. */
export const useTakeState = <Part,>(select: (state: TakeRunState) => Part): Part => useStore(useShared().store, select);
export const useIsGenerating = (): boolean => useTakeState(({ isGenerating }) => isGenerating);

/** What can be done, and what stands in the way. */
export const useTakeControls = (): TakeReadiness & TakeActions => useShared();
