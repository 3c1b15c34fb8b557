/*
 * Checks how a plain text becomes a cast. parseScript cuts the text into lines and gives each a
 * speaker, found from speech verbs around quotes, from play labels such as 'ANN:', or from names
 * in brackets; what nobody claims goes to the narrator. buildAutoCast then takes these lines with
 * the cast so far and the voices at hand, and returns the members, the tracks that point to them
 * by id, and the speakers in order of appearance.
 */
import { expect, test } from 'vitest';
import { buildAutoCast } from '#page/lib/longform/auto-cast.ts';
import type { CastMember } from '#page/lib/longform/draft.ts';
import { tr } from '#page/i18n/index.ts';
import { parseScript } from '#page/lib/longform/speakers/parse-script.ts';

/**
 * Taken from the translations rather than spelled out, so the table below runs with the page's own
 * words.
 */
const genders = { women: tr('stories.speech_women'), men: tr('stories.speech_men') };

/**
 * The colon and the quoted “way home” must not pass for a label and a speech.
 */
const paragraph = 'I had never liked long walks: dreadful to me was the raw twilight, and the “way home” too.';
/**
 * Breaks at the last space within 60 characters, and the parser must join the pieces again. The
 * end of the text gets a break too, so the further break in the table makes a blank line before
 * the heading.
 */
const wrapped = `${paragraph} ${paragraph}`.replace(/(.{1,60})(?: |$)/g, '$1\n');

// Each row gives a text and the expected pieces as 'speaker: text'. In the first, the words after
// “Again?” name the speaker, without the article and with large initials: 'the old fox' is Old
// Fox. A name before a quote counts too, as in 'Then Ida called', and the last “Oh.”, with no
// words about it, falls to the narrator. 'She' and 'he' lead back to somebody named earlier: 'She
// took off her hat' tells that Ann Lee is a woman, so a later 'she said' is hers, although Rose
// was mentioned in between.
test.each<[what: string, text: string, lines: string[]]>([
  [
    'prose',
    'It rained. “Again?” asked the old fox. "Yes," Mara-Lou said. Then Ida called, "No!" "Oh."',
    [
      'Narrator: It rained.',
      'Old Fox: Again?',
      'Narrator: asked the old fox.',
      'Mara-lou: Yes,',
      'Narrator: Mara-Lou said. Then Ida called,',
      'Ida: No!',
      'Narrator: Oh.',
    ],
  ],
  [
    'marks after a quote, which belong to it',
    '„Ja“, sagte Marta. „Nein“. «نعم»، قالت.\n“雨”，他说。',
    ['Ja', 'sagte Marta.', 'Nein', 'نعم', 'قالت.', '雨', '他说。'].map((text) => `Narrator: ${text}`),
  ],
  [
    'single quotes, whose end is an apostrophe too',
    'It’s the boys’ house. ‘Don’t,’ said Ann, ‘wake the “boys’ dog”.’ Its ‘name’, she said, was Rex.',
    [
      'Narrator: It’s the boys’ house.',
      'Ann: Don’t,',
      'Narrator: said Ann,',
      'Ann: wake the “boys’ dog”.',
      'Narrator: Its ‘name’, she said, was Rex.',
    ],
  ],
  [
    'pronouns, which name nobody',
    '“Hm,” he said. “Late?” asked his sister. “Very,” she said.\nShe asked him, “Why?” “Fog,” I said.',
    [
      'Narrator: Hm,',
      'Narrator: he said.',
      'Sister: Late?',
      'Narrator: asked his sister.',
      'Sister: Very,',
      'Narrator: she said.',
      'Narrator: She asked him,',
      'Sister: Why?',
      'Narrator: Fog,',
      'Narrator: I said.',
    ],
  ],
  [
    'a woman and a man, of whom only some words tell',
    `“Late,” said Mr. Hale.
“Very,” said Ann Lee. She took off her hat.
“Why?” he asked. “Where is Rose?”
“Rose!” said the captain. “Rose!”
“Here,” she said. Rose came in.
“Good,” said he.`,
    [
      'Mr. Hale: Late,',
      'Narrator: said Mr. Hale.',
      'Ann Lee: Very,',
      'Narrator: said Ann Lee. She took off her hat.',
      'Mr. Hale: Why?',
      'Narrator: he asked.',
      'Mr. Hale: Where is Rose?',
      'Captain: Rose!',
      'Narrator: said the captain.',
      'Captain: Rose!',
      'Ann Lee: Here,',
      'Narrator: she said. Rose came in.',
      'Captain: Good,',
      'Narrator: said he.',
    ],
  ],
  [
    'a novel',
    `I smiled: all was well. “Yes,” said Mr. Hale, rising, “I do.” He sat down. “Go.”
“Why?” Silence answered. There had been silence all day.
“Come.” Mrs. Hale turned to Zoë and said, “Go.” And added, softly, “Go!”
Slowly said the man in grey, “No.” Grace asked Otto, “Why?” Then said my patient Otto: “Now.”${'\nIt rained.'.repeat(20)}`,
    [
      'Narrator: I smiled: all was well.',
      'Mr. Hale: Yes,',
      'Narrator: said Mr. Hale, rising,',
      'Mr. Hale: I do.',
      'Narrator: He sat down.',
      'Mr. Hale: Go.',
      'Narrator: Why?',
      'Narrator: Silence answered. There had been silence all day.',
      'Narrator: Come.',
      'Narrator: Mrs. Hale turned to Zoë and said,',
      'Mrs. Hale: Go.',
      'Narrator: And added, softly,',
      'Mrs. Hale: Go!',
      'Narrator: Slowly said the man in grey,',
      'Man: No.',
      'Narrator: Grace asked Otto,',
      'Grace: Why?',
      'Narrator: Then said my patient Otto:',
      'Otto: Now.',
      ...Array.from({ length: 20 }, () => 'Narrator: It rained.'),
    ],
  ],
  [
    'speeches of several paragraphs, which end with the last one',
    '“Sit down,” said Ann. “It began so.\n“It rained.\n“Then, ‘Go,’ he said.” She stopped.\n“Go on!” said Tom.\n“I will.\n“So we went,” said Ann.\n“Late,” said Bo. “The dog\nBo sat down.\n“No, said Ann.\n“Yes,” said Tom.',
    [
      'Ann: Sit down,',
      'Narrator: said Ann.',
      'Ann: It began so.',
      'Ann: It rained.',
      'Ann: Then, ‘Go,’ he said.',
      'Narrator: She stopped.',
      'Tom: Go on!',
      'Narrator: said Tom.',
      'Ann: I will.',
      'Ann: So we went,',
      'Narrator: said Ann.',
      'Bo: Late,',
      'Narrator: said Bo. “The dog',
      'Narrator: Bo sat down.',
      'Narrator: “No, said Ann.',
      'Tom: Yes,',
      'Narrator: said Tom.',
    ],
  ],
  [
    'somebody who goes on, whoever has been named since',
    'Mr. Hale saw Mr. Lee. “A,” said Mr. Hale.\n“B,” I said.\nWe all nodded, and he went on:\n“C.”\nMr. Lee rose, smiled at us, and then said:\n“D.”',
    [
      'Narrator: Mr. Hale saw Mr. Lee.',
      'Mr. Hale: A,',
      'Narrator: said Mr. Hale.',
      'Narrator: B,',
      'Narrator: I said.',
      'Narrator: We all nodded, and he went on:',
      'Mr. Hale: C.',
      'Narrator: Mr. Lee rose, smiled at us, and then said:',
      'Mr. Lee: D.',
    ],
  ],
  [
    'a play',
    'ANN LEE: Hi.\nhttps: //a.example\nThe fox, : no\nHe said: "No."\nLady In The Red Dress: Yes',
    [
      'Ann Lee: Hi.',
      'Narrator: https: //a.example',
      'Narrator: The fox, : no',
      'Narrator: He said:',
      'Ann Lee: No.',
      'Lady In The Red Dress: Yes',
    ],
  ],
  [
    'a play with scenes',
    'Szene 1: Im Wald\nErste Szene: Nacht\nLektion 2: Im Hotel\nAnna: Hallo.\nScene I: A wood\n第一幕：森\nУрок 3: Дом\nLes 2: Thuis\nLES DEUX : Oui.\nGuard 2: Halt!\nActor 1: No.',
    [
      'Narrator: Szene 1: Im Wald',
      'Narrator: Erste Szene: Nacht',
      'Narrator: Lektion 2: Im Hotel',
      'Anna: Hallo.',
      'Narrator: Scene I: A wood',
      'Narrator: 第一幕：森',
      'Narrator: Урок 3: Дом',
      'Narrator: Les 2: Thuis',
      'Les Deux: Oui.',
      'Guard 2: Halt!',
      'Actor 1: No.',
    ],
  ],
  [
    'sentences that go on',
    'ANN: When we think of it,\nwe see\nan old man.\nand so on\n“ ”\nBo: Yes\nbo: no\nHe leaves.',
    [
      'Ann: When we think of it,',
      'Ann: we see',
      'Ann: an old man.',
      'Narrator: and so on',
      'Bo: Yes',
      'Bo: no',
      'Narrator: He leaves.',
    ],
  ],
  [
    'blocks with names',
    'Before.\n[the OLD fox,] Hi.\n\nWho\n[surprise-wa] Ann: no.\n[LAUGHTER]\n# Two\nStill I.\n[Ann]\n[/slow]Bye.',
    [
      'Narrator: Before.',
      'Old Fox: Hi.|Who|[surprise-wa] Ann: no.|[LAUGHTER]',
      'Narrator: # Two',
      'Old Fox: Still I.',
      'Ann: [/slow]Bye.',
    ],
  ],
  [
    'markup that names nobody',
    '[a link](x) b\n[1] c\n[^note] d\n[pause 0.5s] e\n[voice:Ann] f\n[ ] g\n[breath] h',
    ['[a link](x) b', '[1] c', '[^note] d', '[pause 0.5s] e', '[voice:Ann] f', '[ ] g', '[breath] h'].map(
      (text) => `Narrator: ${text}`,
    ),
  ],
  [
    'lines that end at a fixed width',
    `${wrapped}\n# The "red" room\n\nRoses are red,\nviolets are blue.`,
    [
      `Narrator: ${paragraph} ${paragraph}`,
      'Narrator: # The "red" room',
      'Narrator: Roses are red,',
      'Narrator: violets are blue.',
    ],
  ],
])('%s', (_, text, lines) => {
  // A block under a name in brackets can hold several lines in one piece; '|' stands for their
  // breaks, so that they fit into a single expected string.
  expect(parseScript(text, { genders }).map((line) => `${line.speaker}: ${line.text.replaceAll('\n', '|')}`)).toEqual(
    lines,
  );
});

// A speaker in brackets holds for what follows, so one wrong guess at the start would give the
// whole book to a notice or a picture. '[Illustration]' with a blank line after it is no name;
// '[Anna]' right above the text is one.
test.each([
  ['[All rights reserved.]\n', 'Narrator'],
  ['[Illustration]\n\n', 'Narrator'],
  ['[Anna]: ', 'Anna'],
  ['[Anna]\n', 'Anna'],
])('a long text that begins with %j is spoken by %s', (beginning, speaker) => {
  const book = `${beginning}${'It rained.\n'.repeat(200)}`;
  expect(new Set(parseScript(book).map((line) => line.speaker))).toEqual(new Set([speaker]));
});

// A short name joins the longer one when only one person fits: Anna becomes Anna Berg. With Anna
// Berg and Anna Lee both speaking, 'Anna' could be either and stays a third speaker. Titles keep
// Mr. and Mrs. Reed apart, while 'Mr.' and 'Mr' are the same and the first spelling wins. A verb
// alone is not enough: 'The star said nothing' gives nobody a speech.
test.each([
  ['“A,” said Anna Berg. “Wait,” Anna Berg replied, “and listen.” “B,” said Tom Reed.', 'Anna Berg, Tom Reed'],
  ['“A,” said Anna. Suddenly Anna Berg cried, “B.” Anna asked Tom Reed, “C?” Tom said, “D.”', 'Anna Berg, Tom'],
  ['“A,” said Anna. “B,” said Anna Berg. “C,” said Anna Lee.', 'Anna, Anna Berg, Anna Lee'],
  [
    '“A,” said Mr. Reed. “B,” said Mrs. Reed. “C,” said Reed. “D,” said Tom Reed.',
    'Mr. Reed, Mrs. Reed, Reed, Tom Reed',
  ],
  ['“A,” said Dr. Van Hale. “B,” Van Hale said. Then Hale said, “C.”', 'Van Hale'],
  ['“A,” said Mr. Reed. “B,” said Mr Reed. “C,” said Dr Lee. “D,” said Dr. Lee.', 'Mr. Reed, Dr Lee'],
  ['“A,” Anna van der Berg asked. “B,” said Mrs. de Winter.', 'Anna Van Der Berg, Mrs. De Winter'],
  ['“A,” said the old man. “B,” said a man.', 'Old Man, Man'],
  ['Anna nodded, and after a pause asked him: “A?” On Monday Tom said, “B.”', 'Anna, Tom'],
  ['Accordingly I sat and said: “A.”\nA minute later he came in and said, “B.”', ''],
  [
    '“A,” said Lord Hale. In Mill Street Lord Hale said, “B.” “C!” Martin Luther King said.',
    'Lord Hale, Martin Luther King',
  ],
  [
    '“A,” went on Tom. “B!” Ann broke in. “C,” said Bo. Tom went on reading. “D.” The star said nothing.',
    'Tom, Ann, Bo',
  ],
  [
    '“A,” the captain said. “B!” said the king. The queen wept.\n“C!” The dog barked.\n“D!” Ann returned with a stick.',
    'Captain, King',
  ],
  ['Ann asked Tom: “A?”', 'Ann'],
])('of %j the speakers are %s', (text, speakers) => {
  const named = new Set(parseScript(text).map(({ speaker }) => speaker));
  named.delete('Narrator');
  expect([...named].join(', ')).toBe(speakers);
});

type Voices = [profiles?: { id: string; name: string }[], mainVoice?: string];

/**
 * Known names go to both steps: the parser settles short forms by them, and the cast builder keeps
 * their members.
 */
const castOf = (text: string, cast: readonly CastMember[] = [], ...rest: Voices) =>
  buildAutoCast(parseScript(text, { known: cast.map(({ name }) => name) }), cast, ...rest);

test('whoever is called by a part of their name stays who they are, with their voice', () => {
  const voices = ['Tom Reed', 'Anna', 'Bo'].map((name) => ({ id: name, name }));
  const first = castOf('“A,” said Anna Berg. “B,” said Tom Reed.', [], voices, 'Bo');
  // Anna Berg gets the voice 'Anna' by a part of her name. The narrator's null goes with the main
  // voice 'Bo' being given.
  expect(first.cast.map(({ name, profileId }) => [name, profileId])).toEqual([
    ['Anna Berg', 'Anna'],
    ['Narrator', null],
    ['Tom Reed', 'Tom Reed'],
  ]);
  expect(castOf('“C,” said Anna. “D,” said Tom.', first.cast, voices, 'Bo').cast).toEqual(first.cast);
  // The other way round: the cast holds the short names, and a full name in the text neither
  // renames a member nor adds one.
  const short = first.cast.map((member) => ({ ...member, name: member.name.split(' ')[0]! }));
  expect(castOf('“C,” said Anna Berg. “D,” said Tom.', short, voices, 'Bo').cast).toEqual(short);
});

test('characters get the voice of their name, the others take turns, and those who are known stay as they are', () => {
  const known = [
    { id: 'narrator', name: 'Teller', color: '#fabd2f', profileId: null },
    { id: 'x', name: 'ANN', color: '#d3869b', profileId: 'own' },
  ];
  const before = structuredClone(known);
  const voices = (...names: string[]) => names.map((name, at) => ({ id: `${at + 1}`, name }));
  const text = 'Ann: a\nIt rained.\nMary-Jo: b\nMary Jo: c';
  const { cast, tracks, speakers } = castOf(text, known, voices('Ann Lee', 'ANN'));
  expect(speakers).toEqual(['Ann', 'Narrator', 'Mary-jo', 'Mary Jo']);
  // Known members come first, in their old order. ANN matches Ann and keeps 'own'; the narrator
  // had no voice and, with no main voice given, takes '1'. 'Mary-jo' and 'Mary Jo' make the same
  // id, so the second gets '-2'.
  expect(cast.map(({ id, profileId }) => [id, profileId])).toEqual([
    ['narrator', '1'],
    ['x', 'own'],
    ['mary-jo', '2'],
    ['mary-jo-2', '2'],
  ]);
  expect(tracks.map(({ character }) => character)).toEqual(['x', 'narrator', 'mary-jo', 'mary-jo-2']);
  expect(new Set(cast.map(({ color }) => color)).size).toBe(4);
  expect(known).toEqual(before);
  // Ann and Cleo take 4 and 1 by name. 'Bob' is no namesake of Bo, who gets 2 because it is
  // neither taken by name nor the main voice 3. Dee finds none left and shares 1.
  const namesakes = castOf('It rained.\nAnn: a\nBo: b\nCleo: c\nDee: d', [], voices('Cleo', 'Bob', 'Me', 'ANN'), '3');
  expect(namesakes.cast.map(({ profileId }) => profileId)).toEqual([null, '4', '2', '1', '1']);
  // With a single voice the main one has to serve the character too.
  expect(castOf('It rained.\nAnn: a', [], voices('Me'), '1').cast.map(({ profileId }) => profileId)).toEqual([
    null,
    '1',
  ]);
  // These names leave no letters for an id, so both fall back to 'char', and the number keeps them
  // apart. No narrator appears, since both lines have a speaker.
  expect(castOf('[Жанна] a\n[Олег] b').cast.map(({ id }) => id)).toEqual(['char', 'char-2']);
});
