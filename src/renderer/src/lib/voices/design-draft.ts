import * as v from 'valibot';
import { ifSound, readKept, soundValues, usually, wholeOrNull } from '#shared/utils/stored.ts';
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
const texts = soundValues(v.string());
const text = usually(v.string(), '');

/** A detail chosen by hand, and the description that stood there then: it gives way only to another one. */
const detailPick = v.object({ value: v.string(), description: v.string() });

type Picks = Record<string, v.InferOutput<typeof detailPick>>;

function explicitPicks(attrs: Texts): Picks {
  return picksOf(Object.fromEntries(Object.entries(attrs).filter(([, value]) => value !== 'Auto')), '');
}

/** The voice that is being designed, with the words that it is to speak. */
export const designDraft = v.pipe(
  v.object({
    text,
    /** What the voice is like now: the details read from the description with the picks laid over them. */
    attrs: usually(v.pipe(v.unknown(), v.transform(mergeDescribedAttrs)), mergeDescribedAttrs()),
    seed: v.fallback(v.pipe(v.number(), v.integer()), () => pickDesignSeed(false, null)),
    /** The saved voice that this is, until it is changed. */
    profileId: usually(v.nullable(v.string()), null),
    description: text,
    picks: ifSound(soundValues(detailPick)),
    /** The details that were last read from the description. */
    mapped: texts,
  }),
  // A draft from before picks were kept has none.
  v.transform(({ picks, ...draft }) => ({ ...draft, picks: picks ?? explicitPicks(draft.attrs) })),
);
export type DesignDraft = v.InferOutput<typeof designDraft>;

/** How a designed voice was described; kept with its takes so that it can be designed again. */
const storedRecipe = v.object({ description: v.string(), picks: texts, mapped: texts });
type StoredRecipe = v.InferOutput<typeof storedRecipe>;
export type DesignRecipe = Omit<StoredRecipe, 'mapped'> & Partial<StoredRecipe>;

const valueOf = (attrs: Texts, category: string) => attrs[category] || 'Auto';

export const sameAttrs = (one: Texts, other: Texts): boolean =>
  Object.keys({ ...one, ...other }).every((category) => valueOf(one, category) === valueOf(other, category));

const picksOf = (values: Texts, description: string): Picks =>
  Object.fromEntries(Object.entries(values).map(([category, value]) => [category, { value, description }]));

const pickValues = (picks: DesignDraft['picks']): Texts =>
  Object.fromEntries(Object.entries(picks).map(([category, { value }]) => [category, value]));

/** Whatever is found there: what makes no sense is left out, and without a seed there is a new one. */
export const parseDesignDraft = (raw: string | null): DesignDraft => readKept(designDraft, raw);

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

/**
 * The voice in words that the engine reads: its own tags, or the description as it was written with the picks. What
 * somebody has since written for the saved voice takes the place of the tags and picks.
 */
export function designInstruct(
  { attrs, picks, description }: DesignDraft,
  vocabulary: 'tags' | 'freeform',
  linked: Pick<VoiceProfile, 'instruct'> | null = null,
): string {
  const tags = buildDesignInstruct(attrs).instruct;
  const written = linked?.instruct || tags;
  if (vocabulary === 'tags') return written;
  const details = written === tags ? buildDesignInstruct(pickValues(picks)).instruct : written;
  return [description.trim(), details].filter(Boolean).join(', ');
}

export const designRecipe = ({ description, picks }: DesignDraft): DesignRecipe => ({
  description: description.trim(),
  picks: pickValues(picks),
});

const parseStoredRecipe = (raw: string | null | undefined): StoredRecipe | null =>
  readKept(wholeOrNull(storedRecipe), raw);

/** All that a saved design says of its voice, so that nothing of the last one is left where it says nothing. */
export function restoreDesignProfile(profile: VoiceProfile, fallbackSeed: number) {
  const recipe = parseStoredRecipe(profile.design_recipe);
  const attrs = mergeDescribedAttrs({
    ...instructToVdStates(profile.instruct ?? ''),
    ...readKept(texts, profile.vd_states),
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
function mappedOfTake({ instruct }: HistoryTake, recipe: StoredRecipe | null): VdStates {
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
