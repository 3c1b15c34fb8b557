/*
 * Tells which engines take a model folder and turns the backend's status words into text keys.
 * Both exported text functions go through lookUp and end in an "unknown" text, so a word that has
 * no entry here still gives a key that can be translated.
 */
import { FIRST_ENGINE, MLX_ENGINE } from '#shared/utils/models-and-engines.ts';
import type { PlainKey } from '#page/i18n/index.ts';
import type { LocalModelValidation } from '#shared/wire/engines.ts';

/** The engines that can speak with a model from a folder of the user's. */
const FOLDER_ENGINES = [FIRST_ENGINE, MLX_ENGINE] as const;
export type FolderEngine = (typeof FOLDER_ENGINES)[number];
/**
 * The cast widens the list to plain strings, because includes on the narrow type would not accept
 * an arbitrary id.
 */
export const isFolderEngine = (id: string): id is FolderEngine => (FOLDER_ENGINES as readonly string[]).includes(id);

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

/**
 * Checking for an own property keeps a word such as 'constructor' from finding an inherited member
 * of the object.
 */
const lookUp = (texts: Readonly<Record<string, PlainKey>>, word: string | undefined) =>
  word !== undefined && Object.hasOwn(texts, word) ? texts[word] : undefined;

export const validationText = ({ code }: LocalModelValidation): PlainKey =>
  lookUp(VALIDATION, code) ?? 'modelSettings.localModelValidationUnknown';

export const loadingText = (status: string): PlainKey =>
  lookUp(LOADING, status) ?? 'modelSettings.localModelLoadingUnknown';
