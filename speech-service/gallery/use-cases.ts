/*
 * Supplies the tables from which the archetypes are made: kinds of work, each with a sample
 * sentence and its roles, and places to name a voice after. There, create picks a use case and a
 * role by position, pairs them with a place, and draws an age and a pitch from the lists that the
 * role allows. With 8 use cases of 7 roles and 36 places that gives 2016 voices, in which each
 * role meets each place once. Names become ids, and ids become seeds.
 */
import { phrase } from '../texts.ts';

/**
 * These words go into the description of a voice as they stand, and the filters compare what is
 * read back from it, so they have to be spelt the way the shared attributes know them.
 */
type Age = 'child' | 'teenager' | 'young adult' | 'middle-aged' | 'elderly';
/** What a voice does, who is believed in it, and how high it speaks for that. */
type Role = readonly [
  name: string,
  icon: string,
  ages: readonly Age[],
  pitches: readonly string[],
  whispers?: 'whisper',
];

/**
 * Order and length matter in all these lists, because a voice draws a position from its fixed
 * seed. A draw of 0.5 takes index 1 of three here, middle-aged, but index 1 of two in RIPE,
 * elderly. Adding or moving an entry can therefore change existing voices under their old names.
 */
const GROWN: readonly Age[] = ['young adult', 'middle-aged', 'elderly'];
const YOUNG: readonly Age[] = ['teenager', 'young adult'];
const RIPE: readonly Age[] = ['middle-aged', 'elderly'];
/**
 * Pitches are plain strings, so unlike the ages the compiler does not check them; a misspelt one
 * would land in the description unnoticed.
 */
const DEEP = ['very low pitch', 'low pitch'];
const LOW = ['low pitch', 'moderate pitch'];
const MIDDLE = ['low pitch', 'moderate pitch', 'high pitch'];
const BRIGHT = ['moderate pitch', 'high pitch'];
/**
 * Only the Sprite draws from this one, so a change here touches no other role.
 */
const SHRILL = ['high pitch', 'very high pitch'];

/**
 * Each use case needs as many roles as the first, by which the archetypes count: one with fewer
 * would have names come up twice, and one with more would miss some pairings. Counted from 0,
 * entry 9 is use case 1 and role 1, Coffee Break, with place 45 % 36 = 9, Riverside. Role names
 * must differ across all use cases, or two voices would share an id. Moving entries changes which
 * voices come first and so are featured. The sample stands without phrase, as only English voices
 * use it.
 */
export const USE_CASES: readonly { id: string; name: string; sample: string; roles: readonly Role[] }[] = [
  {
    id: 'narration',
    name: phrase('Narration'),
    sample: 'The house at the end of the lane had been empty for years. That evening, a lamp was burning upstairs.',
    roles: [
      [phrase('Storyteller'), 'BookOpen', GROWN, MIDDLE],
      [phrase('Chronicler'), 'Library', RIPE, DEEP],
      [phrase('Letter'), 'BookOpen', GROWN, MIDDLE],
      [phrase('Documentary'), 'Clapperboard', RIPE, LOW],
      [phrase('Ballad'), 'Music', GROWN, MIDDLE],
      [phrase('Fable'), 'Bird', GROWN, BRIGHT],
      [phrase('Memoir'), 'Library', RIPE, LOW],
    ],
  },
  {
    id: 'conversation',
    name: phrase('Conversation'),
    sample: 'You will never guess who I met at the market today. Sit down, I will tell you everything.',
    roles: [
      [phrase('Neighbour'), 'MessagesSquare', GROWN, MIDDLE],
      [phrase('Coffee Break'), 'Coffee', YOUNG, BRIGHT],
      [phrase('Podcast'), 'Mic', YOUNG, MIDDLE],
      [phrase('Phone Call'), 'Smartphone', GROWN, MIDDLE],
      [phrase('Travel Companion'), 'Globe', GROWN, BRIGHT],
      [phrase('Old Friend'), 'Smile', RIPE, MIDDLE],
      [phrase('Interview'), 'MessageSquare', GROWN, LOW],
    ],
  },
  {
    id: 'news',
    name: phrase('News and radio'),
    sample: 'Good evening. These are the headlines: the bridge is open again, and the weekend stays dry.',
    roles: [
      [phrase('Radio'), 'Radio', GROWN, LOW],
      [phrase('News'), 'Tv', GROWN, MIDDLE],
      [phrase('Weather Report'), 'Tv', YOUNG, BRIGHT],
      [phrase('Correspondent'), 'Globe', GROWN, MIDDLE],
      [phrase('Sports Report'), 'Trophy', YOUNG, BRIGHT],
      [phrase('Culture Hour'), 'Headphones', RIPE, LOW],
      [phrase('Traffic Desk'), 'Radio', YOUNG, MIDDLE],
    ],
  },
  {
    id: 'characters',
    name: phrase('Characters'),
    sample: 'Halt! Nobody crosses this bridge without a riddle. Well, perhaps just this once.',
    roles: [
      [phrase('Knight'), 'Shield', ['young adult', 'middle-aged'], DEEP],
      [phrase('Wizard'), 'Wand2', ['elderly'], LOW],
      [phrase('Pirate'), 'Skull', RIPE, DEEP],
      [phrase('Sprite'), 'Sparkles', ['child', 'teenager'], SHRILL],
      [phrase('Ghost'), 'Ghost', GROWN, MIDDLE, 'whisper'],
      [phrase('Detective'), 'Drama', RIPE, LOW],
      [phrase('Scholar'), 'Library', GROWN, MIDDLE],
    ],
  },
  {
    id: 'teaching',
    name: phrase('Teaching'),
    sample: 'Let us take this step by step. First, find the number that both sides have in common.',
    roles: [
      [phrase('Teacher'), 'GraduationCap', GROWN, MIDDLE],
      [phrase('Museum Guide'), 'Library', GROWN, MIDDLE],
      [phrase('Language Coach'), 'MessageSquare', YOUNG, BRIGHT],
      [phrase('Lecture'), 'GraduationCap', RIPE, LOW],
      [phrase('Workshop'), 'Lightbulb', GROWN, MIDDLE],
      [phrase('Science Hour'), 'Lightbulb', YOUNG, BRIGHT],
      [phrase('Classmate'), 'Smile', ['child', 'teenager'], BRIGHT],
    ],
  },
  {
    id: 'adverts',
    name: phrase('Adverts and trailers'),
    sample: 'This summer, one road leads out of town, and everybody wants to take it.',
    roles: [
      [phrase('Trailer'), 'Clapperboard', RIPE, DEEP],
      [phrase('Market Stall'), 'Megaphone', GROWN, BRIGHT],
      [phrase('Perfume'), 'Gem', YOUNG, LOW],
      [phrase('Game Show'), 'Trophy', YOUNG, BRIGHT],
      [phrase('Launch Day'), 'Zap', YOUNG, MIDDLE],
      [phrase('Travel Spot'), 'Globe', GROWN, MIDDLE],
      [phrase('Video Channel'), 'Video', YOUNG, BRIGHT],
    ],
  },
  {
    id: 'calm',
    name: phrase('Calm and sleep'),
    sample: 'Breathe in slowly, and let your shoulders sink. There is nothing left to do today.',
    roles: [
      [phrase('Lullaby'), 'Moon', GROWN, BRIGHT],
      [phrase('Meditation'), 'Moon', GROWN, LOW],
      [phrase('Whisper'), 'Headphones', YOUNG, MIDDLE, 'whisper'],
      [phrase('Bedtime Story'), 'BookOpen', GROWN, MIDDLE],
      [phrase('Tea Room'), 'Coffee', RIPE, MIDDLE],
      [phrase('Garden Walk'), 'Bird', GROWN, MIDDLE],
      [phrase('Secret'), 'Moon', GROWN, LOW, 'whisper'],
    ],
  },
  {
    id: 'announcements',
    name: phrase('Announcements'),
    sample: 'The train to the coast leaves from platform four. Please keep your luggage with you.',
    roles: [
      [phrase('Station'), 'Megaphone', GROWN, MIDDLE],
      [phrase('Airport'), 'Megaphone', YOUNG, BRIGHT],
      [phrase('Stadium'), 'Trophy', GROWN, LOW],
      [phrase('Reception'), 'Smartphone', YOUNG, BRIGHT],
      [phrase('Theatre Bell'), 'Drama', GROWN, MIDDLE],
      [phrase('Ferry'), 'Megaphone', RIPE, LOW],
      [phrase('Helpline'), 'Headphones', GROWN, MIDDLE],
    ],
  },
];

/** What a voice is named after, beside what it does. */
export const PLACES: readonly string[] = [
  phrase('Midnight'),
  phrase('Harbour'),
  phrase('Northern'),
  phrase('Sunday'),
  phrase('Lakeside'),
  phrase('Winter'),
  phrase('Old Town'),
  phrase('Sunrise'),
  phrase('Lantern'),
  phrase('Riverside'),
  phrase('Amber'),
  phrase('Thunder'),
  phrase('Orchard'),
  phrase('Silver'),
  phrase('Island'),
  phrase('Autumn'),
  phrase('Velvet'),
  phrase('Desert'),
  phrase('Evening'),
  phrase('Mountain'),
  phrase('Copper'),
  phrase('Garden'),
  phrase('Late-night'),
  phrase('Seaside'),
  phrase('Ivory'),
  phrase('Market Street'),
  phrase('Forest'),
  phrase('Spring'),
  phrase('Cobalt'),
  phrase('Village'),
  phrase('Summer'),
  phrase('Lighthouse'),
  phrase('Crimson'),
  phrase('Meadow'),
  phrase('Monday'),
  phrase('Starlight'),
];
