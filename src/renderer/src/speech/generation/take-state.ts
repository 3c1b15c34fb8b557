import type { FailureTopic } from '#page/lib/failure/catalogue.ts';
import type { ModelStage } from './follow-model.ts';

export type TakeStage = 'preparing' | 'loading' | 'generating' | 'receiving';

/** What everyone may see of the take that runs, or of the last one's failure. */
export interface TakeRunState {
  isGenerating: boolean;
  /** What the take that runs says, when nobody has asked for it: the first one that somebody asks for takes its place. */
  greeting: string | null;
  /** In tenths; stays after the take. */
  elapsedSeconds: number;
  /** How much of the sound has arrived, of 100. */
  progress: number | null;
  stage: TakeStage;
  modelStage: ModelStage | null;
  modelProgress: number | null;
  error: string | null;
  errorTopic: FailureTopic | null;
  /** The failure behind `error`. */
  cause: unknown;
}

export const NO_ERROR = { error: null, errorTopic: null, cause: null };
export const NO_PROGRESS = { progress: null, modelStage: null, modelProgress: null };
export const IDLE: TakeRunState = {
  isGenerating: false,
  greeting: null,
  elapsedSeconds: 0,
  stage: 'preparing',
  ...NO_PROGRESS,
  ...NO_ERROR,
};
