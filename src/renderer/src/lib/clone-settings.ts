import * as v from 'valibot';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { parseRecord } from '#shared/utils/parse-record.ts';
import { sameJson } from '#shared/utils/same-json.ts';
import { readSound, usually } from '#shared/utils/stored.ts';
import { readStored, writeStored } from './storage/stored-text.ts';
import { keepTyped } from './storage/typed-state.ts';

const number = v.pipe(v.number(), v.finite());
const note = v.pipe(v.string(), v.maxLength(500));
const feeling = v.pipe(v.number(), v.minValue(0), v.maxValue(1));

/** Everything chosen for the next cloned take. Values are replaced whole, never changed in place. */
const settings = v.object({
  text: usually(v.string(), ''),
  /** The spoken language's name; "Auto" leaves it to the engine. Voice design shares it. */
  language: usually(v.string(), 'Auto'),
  /** null: the reference clip is the voice. */
  selectedProfileId: usually(v.nullable(v.string()), null),
  refText: usually(v.string(), ''),
  instruct: usually(v.string(), ''),
  direction: usually(note, ''),
  emotionMode: usually(v.picklist(['none', 'text', 'vector']), 'none'),
  emotionText: usually(note, ''),
  emotionAlpha: usually(v.pipe(v.number(), v.minValue(0), v.maxValue(0.6)), 0.6),
  /** Happy, angry, sad, afraid, disgusted, melancholic, surprised, calm. */
  emotionVector: usually(v.pipe(v.array(feeling), v.length(8), v.readonly()), [0, 0, 0, 0, 0, 0, 0, 0]),
  /** null: the engine's best quality. */
  steps: usually(v.nullable(number), null),
  wavBits: usually(v.picklist([16, 24, 32]), 16),
  effectPreset: usually(v.picklist(['broadcast', 'raw']), 'broadcast'),
  presetVoice: usually(v.string(), ''),
  // The ranges of the controls are not enforced here.
  cfg: usually(number, 2),
  speed: usually(number, 1),
  tShift: usually(number, 0.1),
  posTemp: usually(number, 5),
  classTemp: usually(number, 0),
  layerPenalty: usually(number, 5),
  denoise: usually(v.boolean(), true),
  postprocess: usually(v.boolean(), true),
  /** Seconds as typed; empty: as long as the words take. */
  duration: usually(v.string(), ''),
  /** The text that the duration was set for; null: nobody knows any more. */
  durationText: usually(v.nullable(v.string()), null),
  autoPlay: usually(v.boolean(), false),
  showOverrides: usually(v.boolean(), false),
});

export type CloneSettings = v.InferOutput<typeof settings>;
type Key = keyof CloneSettings;

export const DEFAULT_CLONE_SETTINGS: Readonly<CloneSettings> = readSound(settings, {});

export const CLONE_SETTINGS_STORAGE_KEY = 'ondrelle.clone.settings.v1';
export const STEPS_MIGRATED_STORAGE_KEY = 'ondrelle.clone.steps-migrated.v1';

const SCHEMA_FIELD = 'schema';
const SCHEMA = 2;
/** What `steps` was by default before best quality was; a record without the schema may hold it unchosen. */
const LEGACY_DEFAULT_STEPS = 16;

export function parsePersistedCloneSettings(
  raw: string | null | undefined,
  { migrateLegacySteps = true } = {},
): CloneSettings {
  const record = parseRecord(raw);
  const stored = readSound(settings, record);
  const legacy = migrateLegacySteps && record[SCHEMA_FIELD] !== SCHEMA;
  return legacy && stored.steps === LEGACY_DEFAULT_STEPS ? { ...stored, steps: null } : stored;
}

/** Of settings that were stored in part, those that are there and can be taken as they are. */
export function soundCloneSettings(record: Readonly<Record<string, unknown>>): Partial<CloneSettings> {
  const entries = Object.entries(readSound(settings, record));
  return Object.fromEntries(entries.filter(([key, value]) => sameJson(value, record[key])));
}

function readAtStart() {
  const migrateLegacySteps = readStored(STEPS_MIGRATED_STORAGE_KEY) === null;
  if (migrateLegacySteps) writeStored(STEPS_MIGRATED_STORAGE_KEY, '1');
  return parsePersistedCloneSettings(readStored(CLONE_SETTINGS_STORAGE_KEY), { migrateLegacySteps });
}

export const cloneSettingsStore = createStore<CloneSettings>(readAtStart);

// Not with every letter: a long script takes its time.
const change = keepTyped(
  CLONE_SETTINGS_STORAGE_KEY,
  cloneSettingsStore,
  () => parsePersistedCloneSettings(readStored(CLONE_SETTINGS_STORAGE_KEY), { migrateLegacySteps: false }),
  (state) => ({ ...state, [SCHEMA_FIELD]: SCHEMA }),
);

export const patchCloneSettings = (patch: Partial<CloneSettings>): void =>
  change((settings) => ({ ...settings, ...patch }));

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
  const defaults = { ...DEFAULT_CLONE_SETTINGS, ...preferred };
  const { speed, duration, denoise, postprocess, cfg, tShift, posTemp, classTemp, layerPenalty } = defaults;
  return { speed, duration, denoise, postprocess, cfg, tShift, posTemp, classTemp, layerPenalty };
}

export const resetVoiceControls = (preferred?: Partial<CloneSettings>) =>
  patchCloneSettings(freshVoiceControls(preferred));

/** Whether a reset would change any of them. */
export const voiceControlsChanged = (settings: CloneSettings, preferred?: Partial<CloneSettings>): boolean =>
  Object.entries(freshVoiceControls(preferred)).some(([key, fresh]) => settings[key as Key] !== fresh);

export function resetAudioQuality(preferred: Partial<CloneSettings> = {}) {
  const { wavBits, steps, effectPreset } = { ...DEFAULT_CLONE_SETTINGS, ...preferred };
  patchCloneSettings({ wavBits, steps, effectPreset });
}

export function resetEmotion() {
  const { emotionMode, emotionText, emotionAlpha, emotionVector } = DEFAULT_CLONE_SETTINGS;
  patchCloneSettings({ emotionMode, emotionText, emotionAlpha, emotionVector });
}
