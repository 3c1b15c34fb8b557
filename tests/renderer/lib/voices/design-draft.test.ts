/*
 * Checks the draft from which a voice is designed: how stored drafts are read, how described words
 * and picked details combine into the instruct text, and when a draft still stands for a saved
 * voice. Most cases pass plain drafts from one pure step to the next and compare the resulting
 * tags. The others go through the shared draft store, which no hook resets here, so those tests
 * open or change a draft before they read it.
 */
import { expect, test } from 'vitest';
import { flushPendingWrites } from '#page/lib/storage/page-storage.ts';
import { localStore } from '#page/lib/storage/local-store.ts';
import {
  applyDescription,
  designDraftFromTake,
  designInstruct,
  designRecipe,
  designRequestSeed,
  editVoice,
  linkedDesignProfile,
  parseDesignDraft,
  pickDetail,
  replaceRecipe,
} from '#page/lib/voices/design-draft.ts';
import {
  changeDesignDraft,
  followDesignProfile,
  openDesignProfile,
  readDesignDraft,
} from '#page/lib/voices/design-draft-store.ts';
import { instructToVdStates } from '#shared/utils/voice-attributes.ts';
import { take, voice } from '#tests/support/page/voices.ts';

/**
 * The seed is pinned to 7 because a new draft is only known to have one that is not negative.
 * Everything else is what parsing nothing yields.
 */
const blank = { ...parseDesignDraft(null), seed: 7 };
/**
 * Stands in for a description whose details have been worked out: the same words go into the draft
 * and along with the attributes, so that the two belong together.
 */
const described = (description: string, instruct: string, draft = blank) =>
  applyDescription({ ...draft, description }, instructToVdStates(instruct), description);
const tags = (draft: typeof blank) => designInstruct(draft, 'tags');

// Apart from missing, broken and non-object JSON, the last case is an object whose fields are all
// of the wrong kind, with a fraction as seed. Each falls back by itself and none throws.
test.for([null, 'null', '[1]', '3', '{broken', '{"seed":12.5,"picks":[],"mapped":3,"attrs":"x","text":4}'])(
  'a stored draft of %s begins anew',
  (raw) => {
    const { seed, ...draft } = parseDesignDraft(raw);
    expect(seed).toBeGreaterThanOrEqual(0);
    expect({ ...draft, seed: 7 }).toEqual(blank);
  },
);

test('what is sound of a stored draft stays; one from before picks were kept has its details as picks', () => {
  // "old" is no known age and is dropped. The accent and the dialect exclude each other, and here
  // the accent stays. A stored seed of -5 is kept, although new ones start at 0.
  const attrs = { Gender: 'female', Age: 'old', EnglishAccent: 'indian accent', ChineseDialect: '东北话' };
  const draft = parseDesignDraft(JSON.stringify({ text: 'Hi', seed: -5, profileId: 'a', attrs }));
  expect(draft).toMatchObject({ text: 'Hi', seed: -5, profileId: 'a' });
  expect(tags(draft)).toBe('female, indian accent');
  expect(draft.picks).toEqual({
    Gender: { value: 'female', description: '' },
    EnglishAccent: { value: 'indian accent', description: '' },
  });
});

test('a pick holds until other words say something new about it', () => {
  const woman = described('A woman', 'female');
  const { draft: deep } = pickDetail(woman, 'Pitch', 'low pitch');
  // The words are the ones the pick was made under, so a new reading of them as high pitch does
  // not displace it. Other words without a pitch leave it alone too; "shrill" brings a pitch of
  // its own, and the pick gives way.
  expect(tags(described('A woman', 'female, high pitch', deep))).toBe('female, low pitch');
  expect(tags(described('An old woman', 'female, elderly', deep))).toBe('female, elderly, low pitch');
  expect(tags(described('A shrill woman', 'female, high pitch', deep))).toBe('female, high pitch');
  const { draft: dialect, clearedCategory } = pickDetail(
    described('British', 'british accent'),
    'ChineseDialect',
    '四川话',
  );
  // Picking a dialect takes the accent out and reports which category was cleared. In the next
  // step an accent in new words displaces the picked dialect in turn.
  expect([tags(dialect), clearedCategory]).toEqual(['四川话', 'EnglishAccent']);
  expect(tags(described('Indian', 'indian accent', dialect))).toBe('indian accent');
});

test('a saved voice speaks until anything of it is changed', () => {
  const saved = voice('Ada', { kind: 'design', seed: 7, vd_states: '{"Gender":"female"}' });
  openDesignProfile(saved);
  const draft = readDesignDraft();
  expect(linkedDesignProfile(draft, [saved])).toBe(saved);
  // An edit that changes nothing hands back the same object, so the link to the saved voice
  // survives. Picking the value already in force keeps it as well.
  expect(editVoice(draft, { description: '' })).toBe(draft);
  expect(pickDetail(draft, 'Gender', 'female').draft.profileId).toBe('Ada');
  // The third draft still carries the profile's id but has another seed. The link therefore
  // depends on the contents and not on the id alone.
  const changed = [editVoice(draft, { seed: 8 }), pickDetail(draft, 'Gender', 'male').draft, { ...draft, seed: 9 }];
  expect(changed.map((one) => linkedDesignProfile(one, [saved]))).toEqual([null, null, null]);
  expect(designRequestSeed(draft, saved)).toBe(7);
  // Without a saved seed none is requested, whatever the draft holds.
  expect(designRequestSeed(draft, { ...saved, seed: null })).toBeUndefined();
});

test('a saved voice that is edited speaks as it is now, unless another one is being designed', () => {
  const saved = voice('Ada', { kind: 'design', seed: 7, instruct: 'male', vd_states: '{"Gender":"male"}' });
  const edited = { ...saved, instruct: 'female, elderly', vd_states: '{"Gender":"female","Age":"elderly"}' };
  openDesignProfile(saved);
  // The text to be spoken is no part of the voice, so changing it leaves the link in place and the
  // edited profile can still be followed.
  changeDesignDraft((draft) => ({ ...draft, text: 'Hi' }));
  followDesignProfile(edited);
  expect(linkedDesignProfile(readDesignDraft(), [edited])).toBe(edited);
  expect([tags(readDesignDraft()), readDesignDraft().text]).toEqual(['female, elderly', 'Hi']);
  changeDesignDraft((draft) => editVoice(draft, { description: 'A boy' }));
  const other = readDesignDraft();
  followDesignProfile(saved);
  // The new description has cut the link, so following the profile leaves the very same draft
  // object in the store.
  expect(readDesignDraft()).toBe(other);
});

test('another voice brings its own description, or none', () => {
  const old = pickDetail(described('A shy boy', 'male, child'), 'Style', 'whisper').draft;
  const next = replaceRecipe({ ...old, text: 'Hi' }, { attrs: instructToVdStates('female') });
  expect(next).toMatchObject({ text: 'Hi', seed: 7, description: '', mapped: {} });
  // With no description left, free form falls back to the tags. With one, the picks are added
  // behind it.
  expect(designInstruct(next, 'freeform')).toBe('female');
  expect(designInstruct(old, 'freeform')).toBe('A shy boy, whisper');
  // Written for the saved voice since.
  expect(designInstruct(old, 'freeform', { instruct: 'whisper, slow' })).toBe('A shy boy, whisper, slow');
  // As tags the saved instruct is taken whole, while free form above adds just the part it lacks,
  // "slow".
  expect(designInstruct(old, 'tags', { instruct: 'whisper, slow' })).toBe('whisper, slow');
});

test('a take is designed again as it was', () => {
  const { draft } = pickDetail(described('An old woman', 'female, elderly'), 'Pitch', 'low pitch');
  const made = take('Hi', { seed: 3, instruct: tags(draft), design_recipe: JSON.stringify(designRecipe(draft)) });
  const again = designDraftFromTake(made);
  // The recipe restores description, mapping and picks; text and seed come from the take itself.
  expect(again).toEqual({ ...draft, text: 'Hi', seed: 3 });
  // This recipe lacks a description, so the instruct text takes its place. "calm" is kept there as
  // words but is no tag.
  const legacy = designDraftFromTake(take('Hi', { instruct: 'female, calm', design_recipe: '{"picks":{}}' }));
  expect([legacy.description, tags(legacy), legacy.picks]).toEqual(['female, calm', 'female', {}]);
});

test('a voice that is opened right after a change replaces it, and keeps the words typed last', () => {
  changeDesignDraft((draft) => ({ ...draft, text: 'Typed just now', description: 'A man' }));
  openDesignProfile(voice('Ada', { kind: 'design', instruct: 'female' }));
  // Writes to storage are put off, so they are forced here before the stored draft can be compared
  // with the one in memory.
  flushPendingWrites();
  const kept = parseDesignDraft(localStore.getItem('ondrelle.design.v1'));
  expect(kept).toEqual(readDesignDraft());
  expect(kept).toMatchObject({ text: 'Typed just now', description: '', profileId: 'Ada' });
});
