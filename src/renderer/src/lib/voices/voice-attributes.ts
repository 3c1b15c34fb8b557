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

const TAG_TO_CATEGORY = new Map<string, VoiceCategory>(
  Object.entries(CATEGORIES).flatMap(([category, [, ...tags]]) =>
    tags.map((tag) => [tag, category as VoiceCategory] as const),
  ),
);

/** A voice has an English accent or a Chinese dialect: the engine refuses both together. */
const groupOf = (category: VoiceCategory) =>
  category === 'EnglishAccent' || category === 'ChineseDialect' ? 'accent_dialect' : category;

export interface SanitizedInstruct {
  instruct: string;
  /** What was left out, as it was written. */
  unsupported: string[];
  duplicates: string[];
  conflicts: string[];
}

/** Reduces a free description to what the engine understands; the first word of each kind wins. */
export function sanitizeInstruct(free: string | null | undefined): SanitizedInstruct {
  const kept = new Map<VoiceCategory, string>();
  const claimed = new Set<string>();
  const left = { unsupported: [] as string[], duplicates: [] as string[], conflicts: [] as string[] };
  for (const piece of (free ?? '').split(/[,\uff0c]/)) {
    const item = piece.trim();
    if (!item) continue;
    const category = TAG_TO_CATEGORY.get(item.toLowerCase());
    if (!category) left.unsupported.push(item);
    else if (kept.has(category)) left.duplicates.push(item);
    else if (claimed.has(groupOf(category))) left.conflicts.push(item);
    else {
      kept.set(category, item.toLowerCase());
      claimed.add(groupOf(category));
    }
  }
  return { instruct: [...kept.values()].join(', '), ...left };
}
