import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { parseRecord } from '#shared/utils/parse-record.ts';
import { onStorageKey } from './storage/on-storage-key.ts';
import { queueJsonWrite } from './storage/page-storage.ts';
import { readStored, writeStored } from './storage/stored-text.ts';

/** Everything chosen for the next cloned take. Values are replaced whole, never changed in place. */
export interface CloneSettings {
  text: string;
  /** The spoken language's name; "Auto" leaves it to the engine. Voice design shares it. */
  language: string;
  /** null: the reference clip is the voice. */
  selectedProfileId: string | null;
  refText: string;
  instruct: string;
  direction: string;
  emotionMode: 'none' | 'text' | 'vector';
  emotionText: string;
  emotionAlpha: number;
  /** Happy, angry, sad, afraid, disgusted, melancholic, surprised, calm. */
  emotionVector: readonly number[];
  /** null: the engine's best quality. */
  steps: number | null;
  wavBits: 16 | 24 | 32;
  effectPreset: 'broadcast' | 'raw';
  presetVoice: string;
  cfg: number;
  speed: number;
  tShift: number;
  posTemp: number;
  classTemp: number;
  layerPenalty: number;
  denoise: boolean;
  postprocess: boolean;
  /** Seconds as typed; empty: as long as the words take. */
  duration: string;
  autoPlay: boolean;
  showOverrides: boolean;
}

type Key = keyof CloneSettings;

export const DEFAULT_CLONE_SETTINGS: Readonly<CloneSettings> = {
  text: '',
  language: 'Auto',
  selectedProfileId: null,
  refText: '',
  instruct: '',
  direction: '',
  emotionMode: 'none',
  emotionText: '',
  emotionAlpha: 0.6,
  emotionVector: [0, 0, 0, 0, 0, 0, 0, 0],
  steps: null,
  wavBits: 16,
  effectPreset: 'broadcast',
  presetVoice: '',
  cfg: 2,
  speed: 1,
  tShift: 0.1,
  posTemp: 5,
  classTemp: 0,
  layerPenalty: 5,
  denoise: true,
  postprocess: true,
  duration: '',
  autoPlay: false,
  showOverrides: false,
};

export const CLONE_SETTINGS_STORAGE_KEY = 'ondrelle.clone.settings.v1';
export const STEPS_MIGRATED_STORAGE_KEY = 'ondrelle.clone.steps-migrated.v1';

const SCHEMA_FIELD = 'schema';
const SCHEMA = 2;
/** What `steps` was by default before best quality was; a record without the schema may hold it unchosen. */
const LEGACY_DEFAULT_STEPS = 16;

const isNumber = (value: unknown, min = -Infinity, max = Infinity) =>
  typeof value === 'number' && Number.isFinite(value) && value >= min && value <= max;
const isText = (value: unknown, longest = Infinity) => typeof value === 'string' && value.length <= longest;
const isOneOf = (choices: readonly unknown[]) => (value: unknown) => choices.includes(value);

const rules: { [Name in Key]?: (value: unknown) => boolean } = {
  emotionMode: isOneOf(['none', 'text', 'vector']),
  emotionText: (value) => isText(value, 500),
  direction: (value) => isText(value, 500),
  emotionVector: (value) => Array.isArray(value) && value.length === 8 && value.every((one) => isNumber(one, 0, 1)),
  emotionAlpha: (value) => isNumber(value, 0, 0.6),
  steps: (value) => value === null || isNumber(value),
  wavBits: isOneOf([16, 24, 32]),
  effectPreset: isOneOf(['broadcast', 'raw']),
  selectedProfileId: (value) => value === null || isText(value),
};

/** Whether a stored value can be taken for the key. The controls' ranges are not enforced here. */
export function acceptsCloneSetting(key: Key, value: unknown) {
  const rule = rules[key];
  if (rule) return rule(value);
  return typeof value === typeof DEFAULT_CLONE_SETTINGS[key] && (typeof value !== 'number' || isNumber(value));
}

const copyDefaults = (): CloneSettings => ({
  ...DEFAULT_CLONE_SETTINGS,
  emotionVector: [...DEFAULT_CLONE_SETTINGS.emotionVector],
});

export function parsePersistedCloneSettings(
  raw: string | null | undefined,
  { migrateLegacySteps = true } = {},
): CloneSettings {
  const settings = copyDefaults();
  const record = parseRecord(raw);
  const accepted = Object.keys(settings).filter(
    (key) => Object.hasOwn(record, key) && acceptsCloneSetting(key as Key, record[key]),
  );
  Object.assign(settings, Object.fromEntries(accepted.map((key) => [key, record[key]])));
  const legacy = migrateLegacySteps && record[SCHEMA_FIELD] !== SCHEMA;
  if (legacy && settings.steps === LEGACY_DEFAULT_STEPS) settings.steps = null;
  return settings;
}

function readAtStart() {
  const migrateLegacySteps = readStored(STEPS_MIGRATED_STORAGE_KEY) === null;
  if (migrateLegacySteps) writeStored(STEPS_MIGRATED_STORAGE_KEY, '1');
  return parsePersistedCloneSettings(readStored(CLONE_SETTINGS_STORAGE_KEY), { migrateLegacySteps });
}

export const cloneSettingsStore = createStore<CloneSettings>(readAtStart);

onStorageKey(CLONE_SETTINGS_STORAGE_KEY, () => {
  const raw = readStored(CLONE_SETTINGS_STORAGE_KEY);
  cloneSettingsStore.setState(parsePersistedCloneSettings(raw, { migrateLegacySteps: false }), true);
});

export function patchCloneSettings(patch: Partial<CloneSettings>) {
  cloneSettingsStore.setState(patch);
  // Not with every letter: a long script takes its time.
  queueJsonWrite(CLONE_SETTINGS_STORAGE_KEY, () => ({ ...cloneSettingsStore.getState(), [SCHEMA_FIELD]: SCHEMA }));
}

export function setCloneSetting<Name extends Key>(key: Name, value: CloneSettings[Name]) {
  patchCloneSettings({ [key]: value });
}

export function useCloneSettings() {
  return useStore(cloneSettingsStore);
}

export function useCloneSetting<Name extends Key>(key: Name): CloneSettings[Name] {
  return useStore(cloneSettingsStore, (settings) => settings[key]);
}

/** `preferred` stands in for the defaults, here and below. */
function freshVoiceControls(preferred: Partial<CloneSettings> = {}) {
  const defaults = { ...copyDefaults(), ...preferred };
  const { speed, duration, denoise, postprocess, cfg, tShift, posTemp, classTemp, layerPenalty } = defaults;
  return { speed, duration, denoise, postprocess, cfg, tShift, posTemp, classTemp, layerPenalty };
}

export const resetVoiceControls = (preferred?: Partial<CloneSettings>) =>
  patchCloneSettings(freshVoiceControls(preferred));

/** Whether a reset would change any of them. */
export const voiceControlsChanged = (settings: CloneSettings, preferred?: Partial<CloneSettings>): boolean =>
  Object.entries(freshVoiceControls(preferred)).some(([key, fresh]) => settings[key as Key] !== fresh);

export function resetAudioQuality(preferred: Partial<CloneSettings> = {}) {
  const { wavBits, steps, effectPreset } = { ...copyDefaults(), ...preferred };
  patchCloneSettings({ wavBits, steps, effectPreset });
}

export function resetEmotion() {
  const { emotionMode, emotionText, emotionAlpha, emotionVector } = copyDefaults();
  patchCloneSettings({ emotionMode, emotionText, emotionAlpha, emotionVector });
}
