import { fieldsOf } from './parse-record.ts';

/**
 * The engine's own words for a voice, in the order in which they are sent. They are stored and sent as they stand;
 * "Auto" means "not set" and never goes out.
 */
export const CATEGORIES = {
  Gender: ['Auto', 'male', 'female'],
  Age: ['Auto', 'child', 'teenager', 'young adult', 'middle-aged', 'elderly'],
  Pitch: ['Auto', 'very low pitch', 'low pitch', 'moderate pitch', 'high pitch', 'very high pitch'],
  Style: ['Auto', 'whisper'],
  EnglishAccent: [
    'Auto',
    'american accent',
    'british accent',
    'australian accent',
    'canadian accent',
    'indian accent',
    'chinese accent',
    'korean accent',
    'japanese accent',
    'portuguese accent',
    'russian accent',
  ],
  ChineseDialect: [
    'Auto',
    '河南话',
    '陕西话',
    '四川话',
    '贵州话',
    '云南话',
    '桂林话',
    '济南话',
    '石家庄话',
    '甘肃话',
    '宁夏话',
    '青岛话',
    '东北话',
  ],
} as const;

export type VoiceCategory = keyof typeof CATEGORIES;

/** Texts can be looked up only by plain names: `clone.dialect_<id>`. */
export const CHINESE_DIALECT_IDS = {
  河南话: 'henan',
  陕西话: 'shaanxi',
  四川话: 'sichuan',
  贵州话: 'guizhou',
  云南话: 'yunnan',
  桂林话: 'guilin',
  济南话: 'jinan',
  石家庄话: 'shijiazhuang',
  甘肃话: 'gansu',
  宁夏话: 'ningxia',
  青岛话: 'qingdao',
  东北话: 'dongbei',
} as const satisfies Record<Exclude<(typeof CATEGORIES)['ChineseDialect'][number], 'Auto'>, string>;

/** One value for each category: what a designed voice is stored as. */
export type VdStates = Record<VoiceCategory, string>;

const categories = Object.keys(CATEGORIES) as VoiceCategory[];
const statesOf = (valueOf: (category: VoiceCategory) => string | undefined): VdStates =>
  Object.fromEntries(categories.map((category) => [category, valueOf(category) ?? 'Auto'])) as VdStates;
const isSet = (value: string | undefined) => Boolean(value) && value !== 'Auto';

const TAG_TO_CATEGORY = new Map<string, VoiceCategory>(
  Object.entries(CATEGORIES).flatMap(([category, [, ...tags]]) =>
    tags.map((tag) => [tag, category as VoiceCategory] as const),
  ),
);

/** A voice has an English accent or a Chinese dialect: the engine refuses both together. */
const EXCLUSIVE_GROUPS: Partial<Record<VoiceCategory, string>> = {
  EnglishAccent: 'accent_dialect',
  ChineseDialect: 'accent_dialect',
};
const groupOf = (category: VoiceCategory) => EXCLUSIVE_GROUPS[category] ?? category;

const preset = <Id extends string>(id: Id, name: string, attrs: Partial<VdStates>) => ({
  id,
  name,
  attrs: statesOf((category) => attrs[category]),
});

/** Ready-made designed voices; their labels are `clone.preset_<id>`. */
export const PRESETS = [
  preset('narrator', '🎙️ Authoritative', {
    Gender: 'male',
    Age: 'middle-aged',
    Pitch: 'low pitch',
    EnglishAccent: 'british accent',
  }),
  preset('excited_child', '🧒 Excited Child', { Age: 'child', Pitch: 'high pitch' }),
  preset('anxious_whisper', '🤫 Whisper', { Age: 'young adult', Style: 'whisper' }),
  preset('surprised_woman', '😲 Surprised', { Gender: 'female', Age: 'young adult', Pitch: 'high pitch' }),
  preset('elderly_story', '👴 Elder', { Gender: 'male', Age: 'elderly', Pitch: 'very low pitch' }),
  preset('sichuan', '🌶️ 四川话', {
    Gender: 'female',
    Age: 'young adult',
    Pitch: 'moderate pitch',
    ChineseDialect: '四川话',
  }),
] as const;

const PRESET_PREFIX = 'preset:';

/** What a voice such as "preset:narrator" is described as; null for one that is no preset, empty for an unknown one. */
export function presetTags(voice: string): string[] | null {
  if (!voice.startsWith(PRESET_PREFIX)) return null;
  const found = PRESETS.find(({ id }) => id === voice.slice(PRESET_PREFIX.length));
  return Object.values(found?.attrs ?? {}).filter(isSet);
}

export const MAX_SEED = 2 ** 31 - 1;

/** The seed for the next design take: the one that is to be kept, else a new one. */
export const pickDesignSeed = (keepSeed: boolean, designSeed: number | null, random = Math.random): number =>
  keepSeed && Number.isInteger(designSeed) ? designSeed! : Math.floor(random() * MAX_SEED);

export interface SanitizedInstruct {
  instruct: string;
  /** What was left out, as it was written. */
  unsupported: string[];
  duplicates: string[];
  conflicts: string[];
}

/** What the engine understands of picks and typed words. Picks win; of the words, the first of each kind. */
function collectTags(picks: Partial<VdStates>, free: string) {
  const kept = new Map<VoiceCategory, string>();
  const claimed = new Set<string>();
  const left = { unsupported: [] as string[], duplicates: [] as string[], conflicts: [] as string[] };
  const keep = (item: string, category: VoiceCategory) => {
    if (claimed.has(groupOf(category))) return false;
    kept.set(category, item.toLowerCase());
    claimed.add(groupOf(category));
    return true;
  };
  for (const value of Object.values(picks)) {
    const item = String(value ?? '').trim();
    if (!isSet(item)) continue;
    const category = TAG_TO_CATEGORY.get(item.toLowerCase());
    if (!category) console.warn(`No engine knows the voice attribute "${item}"`);
    else if (!keep(item, category) && !kept.has(category)) left.conflicts.push(item.toLowerCase());
  }
  for (const piece of free.split(/[,\uff0c]/)) {
    const item = piece.trim();
    if (!item) continue;
    const category = TAG_TO_CATEGORY.get(item.toLowerCase());
    if (!category) left.unsupported.push(item);
    else if (!keep(item, category)) left[kept.has(category) ? 'duplicates' : 'conflicts'].push(item);
  }
  return { kept, left };
}

/** The description that the engine accepts, made of picks and of typed words for what is still open. */
export function buildDesignInstruct(vdStates: Partial<VdStates> = {}, freeText = ''): SanitizedInstruct {
  const { kept, left } = collectTags(vdStates, freeText);
  return { instruct: [...kept.values()].join(', '), ...left };
}

/** Reduces a free description to what the engine understands; the first word of each kind wins. */
export const sanitizeInstruct = (free: string | null | undefined): SanitizedInstruct =>
  buildDesignInstruct({}, free ?? '');

/** The picks that a description stands for. Categories that it doesn't name are "Auto". */
export function instructToVdStates(instruct = ''): VdStates {
  const { kept } = collectTags({}, instruct);
  return statesOf((category) => kept.get(category));
}

/** Resets the later of two values that exclude each other. */
export function resolveVdConflicts(states: VdStates): { states: VdStates; cleared: VoiceCategory[] } {
  const claimed = new Set<string>();
  const cleared = categories.filter((category) => {
    if (!isSet(states[category])) return false;
    const taken = claimed.has(groupOf(category));
    claimed.add(groupOf(category));
    return taken;
  });
  return { states: { ...states, ...Object.fromEntries(cleared.map((category) => [category, 'Auto'])) }, cleared };
}

/** Takes from a map of unknown origin what is sound. */
export function mergeDescribedAttrs(attrs?: unknown): VdStates {
  const given = fieldsOf(attrs);
  const known = statesOf((category) =>
    (CATEGORIES[category] as readonly string[]).find((one) => one === given[category]),
  );
  return resolveVdConflicts(known).states;
}

/** Sets one value; `clearedCategory` names the other that had to give way to it. */
export function applyVdState(
  vdStates: VdStates,
  category: VoiceCategory,
  value: string,
): { vdStates: VdStates; clearedCategory: VoiceCategory | null } {
  const rival = isSet(value)
    ? categories.find((other) => other !== category && groupOf(other) === groupOf(category) && isSet(vdStates[other]))
    : undefined;
  return {
    vdStates: { ...vdStates, [category]: value, ...(rival && { [rival]: 'Auto' }) },
    clearedCategory: rival ?? null,
  };
}
