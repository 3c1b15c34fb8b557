import { createContext, use, useState, type ReactNode } from 'react';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { latePart } from '#page/components/late-part.tsx';
import type { TtsReadiness } from '#page/lib/engines/tts-readiness.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import type { CloneInputsBlocker } from './clone-readiness.ts';
import type { DesignTakeRequest } from './compose-take.ts';
import type { InstructVocabulary } from './generate-form.ts';
import { IDLE, type TakeRunState } from './take-state.ts';

export type CloneBlocker = CloneInputsBlocker | NonNullable<TtsReadiness>;
export type DesignBlocker = NonNullable<TtsReadiness> | 'design';

export interface TakeReadiness {
  /** What stops a cloned take now; null: nothing. */
  cloneBlocker: CloneBlocker | null;
  designBlocker: DesignBlocker | null;
  /** The same for speaking again with a saved designed voice. */
  designBlockerFor: (voice?: VoiceProfile) => DesignBlocker | null;
  /** How the engine reads a style. */
  instructVocabulary: InstructVocabulary;
}

export interface TakeActions {
  generate: () => void;
  generateDesign: (request: DesignTakeRequest) => void;
  cancel: () => void;
  clearError: () => void;
}

type TakeControls = TakeReadiness & TakeActions;

export interface GenerationController extends Omit<TakeRunState, 'cause'>, TakeControls {
  canGenerate: boolean;
  canGenerateDesign: boolean;
}

export interface TakeMaker {
  take: StoreApi<TakeRunState>;
  controls: StoreApi<TakeControls>;
}

const nothing = () => undefined;
/** Until what makes takes has come. */
const COMING: TakeControls = {
  cloneBlocker: 'loading',
  designBlocker: 'loading',
  designBlockerFor: () => 'loading',
  instructVocabulary: 'tags',
  generate: nothing,
  generateDesign: nothing,
  cancel: nothing,
  clearError: nothing,
};

const TakeControl = latePart<TakeMaker>(async () => (await import('./take-control.ts')).TakeControl);

const GenerationContext = createContext<TakeMaker | null>(null);

/** One maker of takes for the whole page: a take, its progress and its failure outlast a change of workspace. */
export function GenerationProvider({ children }: { children: ReactNode }) {
  const [maker] = useState<TakeMaker>(() => ({ take: createStore(() => IDLE), controls: createStore(() => COMING) }));
  return (
    <GenerationContext value={maker}>
      {children}
      <TakeControl {...maker} />
    </GenerationContext>
  );
}

function useMaker(): TakeMaker {
  const maker = use(GenerationContext);
  if (!maker) throw new Error('GenerationProvider is required');
  return maker;
}

/** Everything about making takes. Whoever uses it is drawn ten times a second while one runs. */
export function useGenerateClone(): GenerationController {
  const controls = useTakeControls();
  const { cause: _, ...state } = useTakeState((take) => take);
  return {
    ...controls,
    ...state,
    canGenerate: !controls.cloneBlocker && !state.isGenerating,
    canGenerateDesign: !controls.designBlocker && !state.isGenerating,
  };
}

/** One thing of the take that runs or ran last, for those who need no more: they are drawn when it changes. */
export const useTakeState = <Part,>(select: (state: TakeRunState) => Part): Part => useStore(useMaker().take, select);
export const useIsGenerating = (): boolean => useTakeState(({ isGenerating }) => isGenerating);

/** The same without a greeting that nobody has asked for, which gives way. */
export const useIsTaking = (): boolean =>
  useTakeState(({ isGenerating, greeting }) => isGenerating && greeting === null);

/** What can be done, and what stands in the way. */
export const useTakeControls = (): TakeControls => useStore(useMaker().controls);
