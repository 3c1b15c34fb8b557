import type { BackendDiagnosis, BackendStage } from '#shared/wire/backend.ts';

export interface StageState {
  stage: BackendStage;
  /** The host started this backend, so it may end, repair and restart it. */
  managed: boolean;
  message?: string | undefined;
  diagnosis?: BackendDiagnosis | undefined;
  /** The data folder, when it is out of reach. */
  dataAway?: string | undefined;
  /** Another library lies there. */
  dataReplaced?: boolean | undefined;
  /** Nobody can go on without it. */
  dataPinned?: boolean | undefined;
  /** The computer that works in it. */
  dataHeldBy?: string | undefined;
  /** Another backend of this computer works in it. */
  dataShared?: boolean | undefined;
}
export type StagePatch = Partial<Omit<StageState, 'stage'>>;

/**
 * Only what the patch names changes: a `message` named without a value is cleared, one not named stays. What else
 * is known belongs to its stage and never outlives it.
 */
export function changeStage(state: StageState, stage: BackendStage, patch: StagePatch = {}): StageState {
  return {
    stage,
    managed: 'managed' in patch ? Boolean(patch.managed) : state.managed,
    message: 'message' in patch ? patch.message : state.message,
    diagnosis: patch.diagnosis,
    dataAway: patch.dataAway,
    dataReplaced: patch.dataReplaced,
    dataPinned: patch.dataPinned,
    dataHeldBy: patch.dataHeldBy,
    dataShared: patch.dataShared,
  };
}
