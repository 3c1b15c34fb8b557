/*
 * Turns the lines of a dub into a story of tracks and a cast, and puts that story into the stories
 * draft of the longform session. The first tests call the conversion directly, also with malformed
 * input. The later ones go through the shared session, which is why a blank stories draft and no
 * active run are set before each test. Loading replaces the draft, so a separate check tells
 * whether it holds work.
 */
import { beforeEach, expect, test } from 'vitest';
import { dubToStory, loadDubIntoStories, storiesDraftOccupied } from '#page/lib/dubbing/dub-to-story.ts';
import { blankLongformDraft, type LongformDraft } from '#page/lib/longform/draft.ts';
import { longformSession } from '#page/lib/longform/longform-session.ts';

/**
 * The positions are unknown so that a case can hand over a word where a number belongs.
 */
const part = (textStart: unknown, textEnd: unknown, speaker_id?: string) => ({ textStart, textEnd, speaker_id });

/** Each line as "character: words". */
const said = (lines: unknown) => dubToStory(lines).tracks.map(({ character, text }) => `${character}: ${text}`);

// The merged line that no longer fits is worked out by start: Ana at 5, Ben at 13, so the cut
// falls before 'three'. 'well' goes to the first part, 'two' stays with Ana, and Cem, inside Ana's
// span, gets nothing. Character ids are made from names: the two in Arabic script yield no letters
// for one and become 'char' and 'char-2'.
test.each<[string, unknown, string[]]>([
  [
    'lines of nobody are one character’s',
    [{ text: ' One ' }, { text: 2, speaker_id: '  ' }],
    ['speaker: One', 'speaker: 2'],
  ],
  [
    'a merged line is cut where its speaker changes, and nowhere else',
    [
      { text: 'Hi. Hello. Bye', merge_parts: [part(0, 3, 'Ana'), part(4, 10, 'Ana'), part(11, 14, 'Ben')] },
      { text: 'One two', merge_parts: [part(0, 3, 'Ben'), part(4, 7, ' Ben ')] },
    ],
    ['ana: Hi. Hello.', 'ben: Bye', 'ben: One two'],
  ],
  [
    'no word is lost where the parts no longer fit the words',
    [
      {
        text: 'well one two three end',
        merge_parts: [part(13, 99, 'Ben'), null, part(5, 8, 'Ana'), part(6, 7, 'Cem'), part('x', 3, 'Dan')],
      },
    ],
    ['ana: well one two', 'ben: three end'],
  ],
  [
    'words from right to left are kept as they are',
    [{ text: 'مرحبا. أهلا بك', merge_parts: [part(0, 6, 'سارة'), part(7, 14, 'عمر')] }],
    ['char: مرحبا.', 'char-2: أهلا بك'],
  ],
  [
    'the film’s order counts, and what has no time keeps its place',
    [
      { text: 'Last', start: 9 },
      { text: 'First', start: 'soon' },
      { text: 'Second', start: Number.NaN },
    ],
    ['speaker: First', 'speaker: Second', 'speaker: Last'],
  ],
  [
    'names that are written alike are characters of their own',
    [
      { text: 'a', speaker_id: 'Narrator' },
      { text: 'b', speaker_id: 'narrator' },
    ],
    ['narrator: a', 'narrator-2: b'],
  ],
  ['what has no words is passed over', [{ text: '  ' }, { text: {} }, null, 'words', {}], []],
  ['no list is an empty story', { text: 'One' }, []],
])('%s', (_, lines, story) => {
  expect(said(lines)).toEqual(story);
});

test('a character has the saved voice of their first line, also one that was made for the film and saved since', () => {
  const lines = [
    { text: 'a', speaker_id: 'Ana', profile_id: 'v1' },
    { text: 'b', speaker_id: 'Ben', profile_id: 'auto:ben' },
    { text: 'c', speaker_id: 'Cem', profile_id: 'preset:narrator' },
    { text: 'd', speaker_id: 'Dan', profile_id: 'gone' },
    { text: ' ' },
  ];
  const profiles = [
    { id: 'v1', name: 'Voice' },
    { id: 'v2', name: ' BEN' },
  ];
  // An auto: voice is matched with a saved profile of that name, past case and blanks: 'auto:ben'
  // finds ' BEN'. The preset and the id that no profile has give null.
  const { cast, stats } = dubToStory(lines, { profiles });
  expect(cast.map(({ name, profileId }) => [name, profileId])).toEqual([
    ['Ana', 'v1'],
    ['Ben', 'v2'],
    ['Cem', null],
    ['Dan', null],
  ]);
  expect(new Set(cast.map(({ color }) => color)).size).toBe(4);
  expect(stats).toEqual({ lines: 4, speakers: 4, skippedEmpty: 1 });
});

const stories = () => longformSession.getState().drafts.stories;
/**
 * Sets active to null too, since loading is refused while it names a run.
 */
const open = (draft: Partial<LongformDraft>) =>
  longformSession.setState(({ drafts }) => ({
    active: null,
    drafts: { ...drafts, stories: { ...blankLongformDraft(), ...draft } },
  }));
beforeEach(() => open({}));

test('the dub takes the place of the story, its cast and its sound, and leaves the rest', () => {
  const line = { id: 'old', character: 'x', text: 'Old', profileId: null };
  open({ lines: [line], projectId: 'saved', importText: 'waits', output: 'old.m4b', title: 'Title', globalSpeed: 1.5 });
  // Taken before loading, because the check at the end compares identities: a new documents entry
  // has to stand there.
  const { documents } = longformSession.getState();
  expect(loadDubIntoStories([{ text: 'New' }], { newLineId: () => 'n', unknownSpeakerLabel: 'Someone' })).toBe(true);
  expect(stories()).toMatchObject({
    lines: [{ id: 'n', character: 'someone', text: 'New', profileId: null }],
    cast: [{ id: 'someone', name: 'Someone', profileId: null }],
    projectId: null,
    importText: '',
    output: '',
    title: 'Title',
    globalSpeed: 1.5,
  });
  // An import that was begun for the old story doesn't come into this one.
  expect(longformSession.getState().documents.stories).not.toBe(documents.stories);
});

test('while a book is spoken, and when nobody says anything, the story stays', () => {
  open({ importText: 'Mine' });
  // The blank line yields no tracks, so the waiting import text isn't given up for an empty story.
  expect(loadDubIntoStories([{ text: ' ' }])).toBe(false);
  longformSession.setState({ active: 'audiobook' });
  expect(loadDubIntoStories([{ text: 'New' }])).toBe(false);
  expect(stories()).toMatchObject({ importText: 'Mine', lines: [] });
  longformSession.setState({ active: null });
});

// A title alone survives a load, as shown above, so it isn't counted as work to be replaced.
test.each<[Partial<LongformDraft>, boolean]>([
  [{ title: 'Only a title' }, false],
  [{ importText: 'Waiting' }, true],
  [{ cast: [{ id: 'a', name: 'A', profileId: null }] }, true],
  [{ voiceCast: { A: 'v1' } }, true],
  [{ output: 'story.m4b' }, true],
])('%o is work that a dub would replace: %s', (draft, occupied) => {
  expect(storiesDraftOccupied({ ...blankLongformDraft(), ...draft })).toBe(occupied);
});
