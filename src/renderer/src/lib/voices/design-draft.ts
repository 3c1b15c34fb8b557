import { fieldsOf, parseRecord } from '#shared/utils/parse-record.ts';
import {
  applyVdState,
  buildDesignInstruct,
  CATEGORIES,
  instructToVdStates,
  mergeDescribedAttrs,
  pickDesignSeed,
  type VdStates,
  type VoiceCategory,
} from '#shared/utils/voice-attributes.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import type { HistoryTake } from '#shared/wire/takes.ts';

type Texts = Record<string, string>;

/** A detail chosen by hand, and the description that stood there then: it gives way only to another one. */
export interface DetailPick {
  value: string;
  description: string;
}

/** The voice that is being designed, with the words that it is to speak. */
export interface DesignDraft {
  text: string;
  /** What the voice is like now: the details read from the description with the picks laid over them. */
  attrs: VdStates;
  seed: number;
  /** The saved voice that this is, until it is changed. */
  profileId: string | null;
  description: string;
  picks: Record<string, DetailPick>;
  /** The details that were last read from the description. */
  mapped: Texts;
}

/** How a designed voice was described; kept with its takes so that it can be designed again. */
export interface DesignRecipe {
  description: string;
  picks: Texts;
  mapped?: Texts;
}

const isText = (value: unknown): value is string => typeof value === 'string';
const stringEntries = (value: unknown): Texts =>
  Object.fromEntries(Object.entries(fieldsOf(value)).filter((entry): entry is [string, string] => isText(entry[1])));
const valueOf = (attrs: Texts, category: string) => attrs[category] || 'Auto';

export const sameAttrs = (one: Texts, other: Texts): boolean =>
  Object.keys({ ...one, ...other }).every((category) => valueOf(one, category) === valueOf(other, category));

const picksOf = (values: Texts, description: string): DesignDraft['picks'] =>
  Object.fromEntries(Object.entries(values).map(([category, value]) => [category, { value, description }]));

const explicitPicks = (attrs: Texts): DesignDraft['picks'] =>
  picksOf(Object.fromEntries(Object.entries(attrs).filter(([, value]) => value !== 'Auto')), '');

const pickValues = (picks: DesignDraft['picks']): Texts =>
  Object.fromEntries(Object.entries(picks).map(([category, { value }]) => [category, value]));

function storedPicks(stored: Record<string, unknown>, attrs: VdStates): DesignDraft['picks'] {
  // A draft from before picks were kept.
  if (!('picks' in stored)) return explicitPicks(attrs);
  const picks = Object.entries(fieldsOf(stored['picks'])).flatMap(([category, pick]) => {
    const { value, description } = fieldsOf(pick);
    return isText(value) && isText(description) ? [[category, { value, description }] as const] : [];
  });
  return Object.fromEntries(picks);
}

/** Whatever is found there: what makes no sense is left out, and without a seed there is a new one. */
export function parseDesignDraft(raw: string | null): DesignDraft {
  const stored = parseRecord(raw);
  const attrs = mergeDescribedAttrs(stored['attrs']);
  const { text, description, profileId, seed } = stored;
  return {
    text: isText(text) ? text : '',
    attrs,
    seed: Number.isInteger(seed) ? (seed as number) : pickDesignSeed(false, null),
    profileId: isText(profileId) ? profileId : null,
    description: isText(description) ? description : '',
    picks: storedPicks(stored, attrs),
    mapped: stringEntries(stored['mapped']),
  };
}

/** Another voice takes the draft's place: nothing of the last one's description stays. */
export function replaceRecipe(current: DesignDraft, recipe: Partial<DesignDraft>): DesignDraft {
  const next = { ...current, ...recipe };
  const { profileId = null, description = '', mapped = {}, picks = explicitPicks(next.attrs) } = recipe;
  return { ...next, profileId, description, mapped, picks };
}

/** Changes the description or the seed. What then is no longer the saved voice must not speak with its sample. */
export function editVoice(
  current: DesignDraft,
  patch: Partial<Pick<DesignDraft, 'description' | 'seed'>>,
): DesignDraft {
  const next = { ...current, ...patch };
  const unchanged = next.description === current.description && next.seed === current.seed;
  return unchanged ? current : { ...next, profileId: null };
}

export function pickDetail(
  current: DesignDraft,
  category: VoiceCategory,
  value: string,
): { draft: DesignDraft; clearedCategory: VoiceCategory | null } {
  const { vdStates: attrs, clearedCategory } = applyVdState(current.attrs, category, value);
  const others = Object.entries(current.picks).filter(([other]) => other !== clearedCategory);
  const picks = { ...Object.fromEntries(others), [category]: { value, description: current.description.trim() } };
  const profileId = sameAttrs(attrs, current.attrs) ? current.profileId : null;
  return { draft: { ...current, attrs, picks, profileId }, clearedCategory };
}

/**
 * Takes over what was read from a description. A pick gives way only where it was made under other words and these say
 * something new about its category, or about the one that excludes it.
 */
export function applyDescription(current: DesignDraft, mapping: unknown, described: string): DesignDraft {
  const mapped = mergeDescribedAttrs(mapping);
  const moved = (category: string) => valueOf(mapped, category) !== valueOf(current.mapped, category);
  let attrs = mapped;
  const picks: DesignDraft['picks'] = {};
  for (const [category, pick] of Object.entries(current.picks)) {
    const { vdStates, clearedCategory } = applyVdState(attrs, category as VoiceCategory, pick.value);
    const contradicted = moved(category) || (clearedCategory !== null && moved(clearedCategory));
    if (contradicted && pick.description !== described) continue;
    attrs = vdStates;
    picks[category] = pick;
  }
  return { ...current, attrs, picks, mapped };
}

/** Whether the details may differ from what the description alone would give. */
export const canResetToDescription = ({ description, picks, profileId }: DesignDraft): boolean =>
  description.trim() !== '' && (Object.keys(picks).length > 0 || profileId !== null);

/** The saved voice that the draft still is. */
export function linkedDesignProfile(
  draft: DesignDraft,
  profiles: readonly VoiceProfile[] | undefined,
): VoiceProfile | null {
  const profile = profiles?.find(({ id, kind }) => id === draft.profileId && kind === 'design');
  if (!profile) return null;
  const { seed, attrs } = restoreDesignProfile(profile, draft.seed);
  return seed === draft.seed && sameAttrs(attrs, draft.attrs) ? profile : null;
}

/** None for a saved voice without one: any seed would make another voice of it. */
export const designRequestSeed = ({ seed }: DesignDraft, linked: VoiceProfile | null): number | undefined =>
  linked && typeof linked.seed !== 'number' ? undefined : seed;

/** The voice in words that the engine reads: its own tags, or the description as it was written with the picks. */
export function designInstruct({ attrs, picks, description }: DesignDraft, vocabulary: 'tags' | 'freeform'): string {
  if (vocabulary === 'tags') return buildDesignInstruct(attrs).instruct;
  return [description.trim(), buildDesignInstruct(pickValues(picks)).instruct].filter(Boolean).join(', ');
}

export const designRecipe = ({ description, picks }: DesignDraft): DesignRecipe => ({
  description: description.trim(),
  picks: pickValues(picks),
});

function parseStoredRecipe(raw: string | null | undefined): Required<DesignRecipe> | null {
  const { description, picks, mapped } = parseRecord(raw);
  return isText(description) ? { description, picks: stringEntries(picks), mapped: stringEntries(mapped) } : null;
}

/** All that a saved design says of its voice, so that nothing of the last one is left where it says nothing. */
export function restoreDesignProfile(profile: VoiceProfile, fallbackSeed: number) {
  const recipe = parseStoredRecipe(profile.design_recipe);
  const attrs = mergeDescribedAttrs({
    ...instructToVdStates(profile.instruct ?? ''),
    ...parseRecord(profile.vd_states),
  });
  return {
    attrs,
    seed: profile.seed ?? fallbackSeed,
    profileId: profile.id,
    language: profile.language || 'Auto',
    description: recipe?.description ?? '',
    mapped: recipe?.mapped ?? {},
    picks: recipe ? picksOf(recipe.picks, recipe.description) : explicitPicks(attrs),
  };
}

/** What was read from a take's description. Where its recipe doesn't tell, the rest of its tags came from there. */
function mappedOfTake({ instruct }: HistoryTake, recipe: Required<DesignRecipe> | null): VdStates {
  if (recipe && Object.keys(recipe.mapped).length > 0) return mergeDescribedAttrs(recipe.mapped);
  const picked = Object.fromEntries(Object.keys(recipe?.picks ?? {}).map((category) => [category, 'Auto']));
  return mergeDescribedAttrs({ ...instructToVdStates(instruct ?? ''), ...picked });
}

/** The draft as it was for a take. Older takes have no recipe: their instruction is taken for the description. */
export function designDraftFromTake(take: HistoryTake): DesignDraft {
  const recipe = parseStoredRecipe(take.design_recipe);
  const description = recipe?.description ?? take.instruct ?? '';
  const mapped = mappedOfTake(take, recipe);
  const draft: DesignDraft = {
    text: take.text,
    attrs: mapped,
    seed: take.seed ?? pickDesignSeed(false, null),
    profileId: take.profile_id ?? null,
    description,
    picks: picksOf(recipe?.picks ?? {}, description.trim()),
    mapped,
  };
  return applyDescription(draft, mapped, description.trim());
}

/** The values that are set, in the order of the categories. */
export const setDetails = (attrs: VdStates): readonly (readonly [VoiceCategory, string])[] =>
  (Object.keys(CATEGORIES) as VoiceCategory[])
    .map((category) => [category, valueOf(attrs, category)] as const)
    .filter(([, value]) => value !== 'Auto');
