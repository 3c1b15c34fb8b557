import { FIRST_ENGINE, MLX_ENGINE } from '#shared/utils/models-and-engines.ts';
import type { PlainKey } from '#page/i18n/index.ts';

/** The engines that can speak with a model from a folder of the user's. */
const FOLDER_ENGINES = [FIRST_ENGINE, MLX_ENGINE] as const;
export type FolderEngine = (typeof FOLDER_ENGINES)[number];
export const isFolderEngine = (id: string): id is FolderEngine => (FOLDER_ENGINES as readonly string[]).includes(id);

/** What the backend found out about a checkpoint in a folder. */
export interface LocalModelValidation {
  /** "unconfigured", "valid", "invalid" or another word. */
  status: string;
  code?: string;
}

/** The folder that an engine takes its model from, if not its own. */
export interface LocalModelPathState {
  path?: string | null;
  model_name?: string | null;
  model_type?: string | null;
  checkpoint_type?: string | null;
  validation?: LocalModelValidation | null;
  loading?: { status: string } | null;
  /** The environment variable that decides instead, and its value. */
  environment_override?: string | null;
  effective_override?: string | null;
}

export interface LocalModelCandidate {
  path: string;
  name: string;
  model_name?: string | null;
  model_type?: string | null;
  validation: LocalModelValidation;
  /** Lets the backend use this folder, once. */
  authorization?: string | null;
}

export interface LocalModelDiscovery {
  /** Either of them: the search ended before its time. */
  limited?: boolean;
  partial?: boolean;
  candidates: LocalModelCandidate[];
}

const VALIDATION: Readonly<Record<string, PlainKey>> = {
  complete: 'modelSettings.localModelValidationComplete',
  incompatible_architecture: 'modelSettings.localModelValidationIncompatible',
  invalid_metadata: 'modelSettings.localModelValidationMetadata',
  missing_assets: 'modelSettings.localModelValidationAssets',
  invalid_files: 'modelSettings.localModelValidationInvalid',
};

const LOADING: Readonly<Record<string, PlainKey>> = {
  loaded: 'modelSettings.localModelLoadingLoaded',
  not_loaded: 'modelSettings.localModelLoadingNotLoaded',
  loading: 'modelSettings.localModelLoadingLoading',
  failed: 'modelSettings.localModelLoadingFailed',
};

const lookUp = (texts: Readonly<Record<string, PlainKey>>, word: string | undefined) =>
  word !== undefined && Object.hasOwn(texts, word) ? texts[word] : undefined;

export const validationText = ({ code }: LocalModelValidation): PlainKey =>
  lookUp(VALIDATION, code) ?? 'modelSettings.localModelValidationUnknown';

export const loadingText = (status: string): PlainKey =>
  lookUp(LOADING, status) ?? 'modelSettings.localModelLoadingUnknown';
