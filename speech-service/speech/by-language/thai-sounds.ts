/** The synthesizer's own Thai has neither long vowels nor clear tones; other languages have all of its sounds. */
const SHORT = 75;
const LONG = 165;
const SOUNDS: readonly (readonly [name: string, language: string, theirs: string, length?: number])[] = [
  // The tones: rising, low, middle, high, falling.
  ['1', 'cmn', '214'],
  ['2', 'cmn', '21'],
  ['3', 'cmn', '33'],
  ['4', 'cmn', '44'],
  ['5', 'cmn', '51'],
  ['a', 'shn', 'a', SHORT],
  ['a:', 'shn', 'a', LONG],
  ['i', 'shn', 'i', SHORT],
  ['i:', 'shn', 'i', LONG],
  ['y', 'cmn', 'i[', SHORT],
  ['y:', 'cmn', 'i[', LONG],
  ['u', 'shn', 'u', SHORT],
  ['u:', 'shn', 'u', LONG],
  ['e', 'shn', 'e', SHORT],
  ['e:', 'shn', 'e', LONG],
  ['E', 'shn', 'E', SHORT],
  ['E:', 'shn', 'E', LONG],
  ['o', 'shn', 'o', SHORT],
  ['o:', 'shn', 'o', LONG],
  ['O', 'pt', 'O', SHORT],
  ['O:', 'pt', 'O', LONG],
  ['@', 'shn', '@', SHORT],
  ['@:', 'shn', '@', LONG],
  ['ia', 'ga', 'i@', LONG],
  ['ya', 'vi', 'y@', LONG],
  ['ua', 'ga', 'u@', LONG],
  ['tS;', 'cmn', 'tS;'],
  ['tS;h', 'cmn', 'tS;h'],
];

const HEAD = 36;
const SOUND = 16;
/** Where a sound has the number by which the rules of others know it, and its length. */
const NUMBER = 10;
const LENGTH = 14;

interface Table {
  name: string;
  /** The place of the table, counted from one, whose sounds it has, too. */
  base: number;
  start: number;
  end: number;
  sounds: Buffer[];
}

const nameIn = (bytes: Buffer) => bytes.toString('latin1').replace(/\0.*/s, '');
const nameOf = (sound: Buffer) => nameIn(sound.subarray(0, 4));

function readTables(file: Buffer): Table[] {
  let at = 4;
  return Array.from({ length: file[0]! }, () => {
    const start = at;
    at += HEAD + file[start]! * SOUND;
    const sounds = Array.from({ length: file[start]! }, (_, i) =>
      file.subarray(start + HEAD + i * SOUND, start + HEAD + (i + 1) * SOUND),
    );
    return { name: nameIn(file.subarray(start + 4, start + HEAD)), base: file[start + 1]!, start, end: at, sounds };
  });
}

/** The synthesizer's file of all sounds, with those of Thai made anew. */
export function withThaiSounds(content: Uint8Array): Uint8Array {
  const file = Buffer.from(content);
  const tables = readTables(file);
  const soundsOf = (table: Table | undefined): Buffer[] =>
    table ? [...table.sounds, ...soundsOf(tables[table.base - 1])] : [];
  const tableOf = (language: string) => tables.find(({ name }) => name === language)!;
  const thai = tableOf('th');
  const known = soundsOf(thai);
  let free = Math.max(...known.map((sound) => sound[NUMBER]!)) + 1;
  const made = SOUNDS.map(([name, language, theirs, length]) => {
    const sound = Buffer.from(soundsOf(tableOf(language)).find((one) => nameOf(one) === theirs)!);
    sound.fill(0, 0, 4).write(name, 'latin1');
    sound[NUMBER] = known.find((one) => nameOf(one) === name)?.[NUMBER] ?? free++;
    sound[LENGTH] = length ?? sound[LENGTH]!;
    return sound;
  });
  const head = Buffer.from(file.subarray(thai.start, thai.start + HEAD));
  head[0] = thai.sounds.length + made.length;
  return Buffer.concat([file.subarray(0, thai.start), head, ...thai.sounds, ...made, file.subarray(thai.end)]);
}
