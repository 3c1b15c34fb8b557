/*
 * Turns the backend's reasons why an engine can't run into translated text, into a verdict on
 * whether it could ever run here, and into setup hints for speech recognition. A reason is matched
 * as a whole sentence against those that the shared helpers build, which gives a category. The
 * exported functions rest on that category. A sentence without one is not interpreted but passed
 * on as it is.
 */
import {
  fileMissingReason,
  licenseReason,
  modelsPlaces,
  needsConfigReason,
  noMpsReason,
  notInstalledReason,
  notInVersionReason,
  platformReason,
} from '#shared/utils/engine-reasons.ts';
import { ISOLATED_WHISPER_ENGINE, OUTSIDE_ASR_ENGINE } from '#shared/utils/models-and-engines.ts';
import type { PlainKey, Translate } from '#page/i18n/index.ts';
import type { EngineBackend } from '#shared/wire/engines.ts';

const REASON_TEXTS = {
  notInVersion: 'engines.setupStatusNotInVersion',
  platform: 'engines.setupStatusPlatform',
  noMps: 'engines.setupStatusNoMps',
  notInstalled: 'engines.setupStatusNotInstalled',
  license: 'engines.setupStatusLicense',
  needsConfig: 'engines.setupStatusNeedsConfig',
  fileMissing: 'engines.setupStatusFileMissing',
} as const satisfies Record<string, PlainKey>;

type UnavailableCategory = keyof typeof REASON_TEXTS;

/**
 * Three sentences are fixed and four more are built for each place, so two places would give 3 + 8
 * = 11 entries. The match is exact: a sentence that differs by one character has no category.
 */
const OWNED_REASONS: ReadonlyMap<string, UnavailableCategory> = new Map([
  [notInVersionReason, 'notInVersion'],
  [platformReason, 'platform'],
  [noMpsReason, 'noMps'],
  ...modelsPlaces.flatMap((place): [string, UnavailableCategory][] => [
    [notInstalledReason(place), 'notInstalled'],
    [licenseReason(place), 'license'],
    [needsConfigReason(place), 'needsConfig'],
    [fileMissingReason(place), 'fileMissing'],
  ]),
]);

/** Only the backend's own sentences are known. Whatever else it says comes from a probe and is shown as it is. */
const ownedUnavailableCategory = (reason: string | undefined) =>
  reason === undefined ? undefined : OWNED_REASONS.get(reason);

/** Why an engine can't run, in the user's language where we know what is meant. */
export function engineUnavailableReason(reason: string | undefined, t: Translate): string | undefined {
  const category = ownedUnavailableCategory(reason);
  return category ? t(REASON_TEXTS[category]) : reason;
}

/**
 * The type admits undefined so that a lookup without a match can be tested directly. Undefined is
 * not in the set, so an engine with an unknown reason, or none, is not written off.
 */
const NEVER_HERE: ReadonlySet<UnavailableCategory | undefined> = new Set(['notInVersion', 'platform', 'noMps']);

/** Whether nothing that a person does gets the engine to run. */
export const neverRuns = (reason: string | undefined): boolean => NEVER_HERE.has(ownedUnavailableCategory(reason));

const WHISPER_CPP = 'whisper-cpp';
const PARAKEET = 'nemo-parakeet';

/** How to get an engine for speech recognition to run; undefined for one of which nothing is known. */
const ASR_SETUP: Readonly<Record<string, { bundled?: boolean; text: (t: Translate) => string }>> = {
  ...Object.fromEntries(
    Object.entries({
      whisperx: 'pip install whisperx',
      'faster-whisper': 'pip install faster-whisper',
      moonshine: 'uv pip install moonshine-onnx',
      funasr: 'pip install funasr',
      'sherpa-onnx-asr': 'uv add sherpa-onnx',
    }).map(([id, command]) => [id, { text: (t: Translate) => t('engines.asrSetupPackageInstall', { command }) }]),
  ),
  ...Object.fromEntries(
    Object.entries({ 'mlx-whisper': 'pip install mlx-whisper', 'parakeet-mlx': 'uv add parakeet-mlx' }).map(
      ([id, command]) => [id, { text: (t: Translate) => t('engines.asrSetupApplePackageInstall', { command }) }],
    ),
  ),
  'pytorch-whisper': { bundled: true, text: (t) => t('engines.asrSetupBundled') },
  [ISOLATED_WHISPER_ENGINE]: { bundled: true, text: (t) => t('engines.asrSetupIsolated') },
  [OUTSIDE_ASR_ENGINE]: { bundled: true, text: (t) => t('engines.asrSetupRemote') },
  [WHISPER_CPP]: {
    text: (t) => t('engines.asrSetupWhisperCpp', { binary: 'whisper-cli', folder: 'backend/engines/whisper_cpp/bin/' }),
  },
  [PARAKEET]: {
    // No single version meets both requirements, as one ends below 4.58 and the other starts at
    // 5.3. The text gets both.
    text: (t) =>
      t('engines.asrSetupNemoParakeet', {
        nemoRequirement: 'transformers>=4.57,<4.58',
        appRequirement: 'transformers>=5.3',
      }),
  },
};

/** What to do so that an engine for speech recognition can run. */
export function asrSetupHint(
  { id, reason, install_hint }: Pick<EngineBackend, 'id' | 'reason' | 'install_hint'>,
  t: Translate,
): string | undefined {
  // Without a hint from the backend there is none here either, even for an engine listed in
  // ASR_SETUP.
  if (!install_hint) return undefined;
  const category = ownedUnavailableCategory(reason);
  const localized = engineUnavailableReason(reason, t);
  // These come before the setup texts because installing a package would not remove such an
  // obstacle.
  if (category === 'platform' || category === 'noMps' || category === 'license') return localized;
  const setup = Object.hasOwn(ASR_SETUP, id) ? ASR_SETUP[id] : undefined;
  if (!setup) return install_hint;
  // A sentence without a category goes ahead of the general setup text, since it may tell more
  // about this computer.
  if (reason && !category) return reason;
  // A bundled engine that lacks its parts calls for a repair and not for an install command.
  if (setup.bundled && (category === 'notInstalled' || category === 'fileMissing'))
    return t('engines.asrSetupRepairBundled');
  // The two exceptions have setup texts of their own for this case. For 'whisper-cpp' with a
  // missing file the code runs on to the last line, which names the binary and its folder.
  if (category === 'fileMissing' && id !== PARAKEET && id !== WHISPER_CPP) return localized;
  // The outside engine falls through to its own setup text, which takes the place of the general
  // reason.
  if (category === 'needsConfig' && id !== OUTSIDE_ASR_ENGINE) return localized;
  return setup.text(t);
}
