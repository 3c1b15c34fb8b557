/*
 * Ties the words people use for sounds and manners to the English that readPrompt understands, and
 * gives the names of sounds back in the words of whoever asked. The lists serve both directions:
 * effectInEnglish is built from all of them, while saySound searches only the sounds. It takes the
 * list whose first word equals the given name, has it put into words by sayPhrase and returns the
 * first of these. So the first word here must match the name in the tables of sounds, as "a slam"
 * does; without a match the name itself is handed to sayPhrase, and it is also the last resort.
 */
import { wordsIn } from '#shared/utils/listed-words.ts';
import { DENYING } from '../speech/denied.ts';
import { phrase, sayPhrase } from '../texts.ts';
import { englishFrom } from '../understood.ts';

/** What people write for each sound. The first word of a list is the sound's name. */
const SOUNDS = [
  phrase('rain, raining, drizzle, downpour, hail, storm'),
  phrase('thunder, lightning, thunderstorm, storm'),
  phrase('wind, windy, breeze, gust, storm, hurricane'),
  phrase('waves, sea, ocean, surf, beach'),
  phrase('stream, river, brook, fountain, running water'),
  phrase('waterfall, rapids, shower'),
  phrase('dripping water, drops, leaking tap'),
  phrase('bubbles, boiling, gurgling, underwater'),
  phrase('fire, campfire, fireplace, flames, burning, crackling'),
  phrase('birds, birdsong, chirping, sparrow, forest, garden'),
  phrase('crickets, cicadas, grasshoppers, insects, summer night'),
  phrase('a barking dog, dog, dogs, bark, barking, puppy'),
  phrase('a cat, cat, cats, kitten, meow'),
  phrase('a howling wolf, wolf, wolves, howling'),
  phrase('an owl, owl, owls, hooting'),
  phrase('a cow, cow, cows, cattle, mooing'),
  phrase('a sheep, sheep, lamb, goat, bleating'),
  phrase('a rooster, rooster, cockerel, crowing'),
  phrase('frogs, frog, toad, croaking'),
  phrase('bees, bee, fly, mosquito, wasp, buzzing'),
  phrase('a horse, horse, horses, hooves, galloping, trotting'),
  phrase('an engine, engine, car, traffic, truck, tractor, bus'),
  phrase('a motorcycle, motorcycle, scooter, chainsaw, lawn mower'),
  phrase('a train, train, railway, locomotive, subway'),
  phrase('a helicopter, helicopter'),
  phrase('an aeroplane, aeroplane, plane, jet, rocket'),
  phrase('a siren, siren, ambulance, police, fire engine'),
  phrase('a horn, horn, honking, foghorn'),
  phrase('a phone, phone, telephone, ringing, ringtone'),
  phrase('beeps, beep, beeping, alarm, radar'),
  phrase('a laser, laser, ray gun, science fiction'),
  phrase('a whistle, whistle, whistling, kettle'),
  phrase('static, radio noise, white noise, hissing'),
  phrase('humming, hum, drone, fridge, spaceship'),
  phrase('footsteps, steps, walking, running, stairs'),
  phrase('applause, clapping, audience'),
  phrase('a heartbeat, heartbeat, heart, pulse'),
  phrase('knocking, knock, knocks'),
  phrase('a door, door, gate'),
  phrase('creaking, creak, squeaking'),
  phrase('a slam, slam, slamming, slammed door, thud, bang'),
  phrase('a doorbell, doorbell'),
  phrase('a bell, bell, bells, church tower, gong'),
  phrase('a ticking clock, clock, ticking, stopwatch, metronome'),
  phrase('typing, keyboard, typewriter'),
  phrase('breaking glass, shattering glass, broken window'),
  phrase('coins, coin, money'),
  phrase('an explosion, explosion, bomb, blast, fireworks, cannon'),
  phrase('a shot, shot, gunshot, gun, rifle, pistol'),
  phrase('drums, drum, drumming'),
  phrase('a whoosh, whoosh, swish, sword'),
  phrase('magic, magical, sparkling, fairy, spell'),
];

/** What people say about a sound. */
const MANNERS = [
  phrase('then, followed by, after that'),
  phrase('and, with, while'),
  phrase('on, at, against, behind, through'),
  phrase('distant, far away, faint, muffled, next door'),
  phrase('cave, church, hall, tunnel, cellar, echo'),
  phrase('metal, tin, steel, iron'),
  phrase('wooden, wood, floorboards, parquet'),
  phrase('gravel, stones, pebbles, sand'),
  phrase('snow, snowy'),
  phrase('leaves, grass, forest floor'),
  phrase('glass, window, windows'),
  phrase('fast, quick, rapid, hurried'),
  phrase('slow, slowly, lazy'),
  phrase('repeatedly, again and again, over and over'),
  phrase('machine gun, submachine gun'),
  phrase('heavy, loud, strong, big, violent'),
  phrase('light, soft, gentle, quiet, small'),
  phrase('once, one, single'),
  phrase('twice, two, double'),
  phrase('three, three times'),
  phrase('four, four times'),
  phrase('five, five times'),
];

/**
 * The patterns in read-prompt.ts are written for English, so a word helps only if its English side
 * meets one of them. The manners follow those patterns: "then, followed by" splits a scene into
 * turns, "gravel, stones, pebbles, sand" names a ground, "twice, two, double" sets the times to 2,
 * and "machine gun" multiplies the pace by 8. Words of denial are added from the speech module
 * because readPrompt first drops what is denied, by withoutDenied. A new pattern there needs its
 * words in these lists too. "Storm" stands under rain, thunder and wind, just as it does in their
 * patterns.
 */
export const effectInEnglish = englishFrom([...SOUNDS, ...MANNERS, ...DENYING]);

/** The name of a sound for whoever asked. */
export const saySound = (name: string): string =>
  wordsIn(sayPhrase(SOUNDS.find((list) => wordsIn(list)[0] === name) ?? name))[0] ?? name;
