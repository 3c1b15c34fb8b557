/*
 * Turns one part of a chapter into a sound file and speaks only what the library doesn't already
 * hold. takesOf walks the lines and yields takes one by one, each with its cuts, the pause after
 * it and, unless it is silent, a digest as its name. speakPart has several takes at work at once:
 * a named one is looked up first, and what isn't found is spoken, trimmed and kept. The sounds are
 * written in the order of the text, because each pause may borrow the room of the stretch before
 * it.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { inOrder } from '#shared/utils/in-order.ts';
import { requireEngine } from '../engines/catalogue.ts';
import type { Service } from '../service.ts';
import { OUTPUT_RATE } from '../sound/rates.ts';
import { pauseOf, roomOf } from '../sound/room-tone.ts';
import { readVoice } from '../speech/voice.ts';
import { NARRATORS } from '../studio/narrators.ts';
import { prepare } from '../studio/studio.ts';
import { digest } from '../state/digest.ts';
import type { Line } from './order.ts';
import type { Part, Sound } from './parts.ts';
import type { SpokenStretch } from './stretches.ts';
import { trimmed } from './trimming.ts';

const BITS = 16;
/**
 * Bytes of one sample. Dividing by it and by the rate gives seconds: at 24,000 samples a second,
 * 96,000 bytes last 2.
 */
const FRAME = BITS / 8;
/** Between two parts of one sentence that are spoken apart. */
const FLOWING_MS = 60;
/** Lets a listener notice that a chapter has ended. */
const CHAPTER_END_MS = 1000;

interface Take {
  /** Follows from everything that can be heard in it. Silence has none. */
  name?: string;
  speak: (signal: AbortSignal) => Promise<Uint8Array>;
  cutStart: boolean;
  cutEnd: boolean;
  pause: number;
  characters: number;
}

function* takesOf(service: Service, order: Sound, { manner, language, lines }: Part): Generator<Take> {
  const engine = requireEngine(order.engine);
  const voices = order.voices.map((code) => readVoice(code)!);
  let before: Line | undefined;
  for (const line of lines) {
    const { text, speed, moods, seed, pause } = line;
    // After a flowing line the leading silence goes too, so that little more than FLOWING_MS parts
    // the two.
    const cutStart = order.trimmed || before?.flows === true;
    before = line;
    if (!text) {
      // Without a name it is neither looked up nor kept; only its pause reaches the file.
      yield { speak: async () => new Uint8Array(), cutStart, cutEnd: false, pause, characters: 0 };
      continue;
    }
    const voice = voices[line.voice]!;
    const craft = { ...order.craft, seed };
    const recorded = order.recorded ?? false;
    const wish = { text, said: text, engine, language, voice, speed, moods, craft, recorded, isLongWork: true };
    const { recital, sayLine } = prepare(service, wish);
    // What is taken out here stays out of the digest below, as does the pause: changing any of it
    // still finds the sound spoken before.
    const { script, pauseFill: _, secondsPerCharacter: _delay, atOnce: _most, ...delivery } = recital;
    for (const [at, { words }] of script.entries()) {
      const ends = at === script.length - 1;
      // Each stretch has its own seed: a line with seed 7 and three stretches uses 7, 8 and 9.
      const wanted = { ...delivery, text: words, craft: { ...delivery.craft, seed: seed + at } };
      // Only the outer edges of a line are cut. Of three stretches the first may lose its start
      // and the last its end, the middle one nothing.
      const cuts = { cutStart: at === 0 && cutStart, cutEnd: ends && (order.trimmed || line.flows === true) };
      yield {
        name: digest([manner, language, order.voices[line.voice], wanted, cuts]),
        speak: (signal) => sayLine(wanted, signal),
        ...cuts,
        pause: ends ? (line.flows ? FLOWING_MS : pause) : 0,
        characters: words.length,
      };
    }
  }
}

/** Who wants to know how far the work is. */
export interface PartListener {
  /** Told of each stretch that is spoken. */
  heard?: (characters: number, seconds: number) => void;
  /** Told of what was there before. */
  found?: (characters: number) => void;
}

/** Speaks what of a part isn't there yet, with several stretches at work at a time. */
export function speakPart(
  service: Service,
  order: Sound,
  part: Part,
  signal: AbortSignal,
  { heard, found }: PartListener = {},
): Promise<void> {
  const { conditions } = service;
  const { stretches } = service.library;
  const speak = async ({ name, cutStart, cutEnd, characters, ...take }: Take): Promise<SpokenStretch> => {
    const sound = await take.speak(signal);
    if (characters > 0 && conditions.secondsPerCharacter > 0)
      await wait(conditions.secondsPerCharacter * characters * 1000, undefined, { signal });
    // The room is measured on the uncut sound, as trimming takes away the quiet edges.
    const spoken = { sound: trimmed(sound, cutStart, cutEnd), room: sound.length > 0 ? roomOf(sound, BITS) : null };
    if (name) await stretches.keep(name, spoken);
    return spoken;
  };
  const speakTake = async (take: Take) => {
    const known = take.name ? await stretches.find(take.name) : undefined;
    return { take, known: known !== undefined, ...(known ?? (await speak(take))) };
  };
  return stretches.write(part.file, async (write) => {
    // Until somebody speaks, the room is as quiet as one can be.
    let room = roomOf(new Uint8Array(), BITS);
    // Numbers the pauses from 0 in each part, so a part made again counts them alike.
    let pauses = 0;
    const pause = (milliseconds: number) =>
      write(pauseOf(milliseconds, BITS, order.pauseFill === 'room_tone' ? room : 0, pauses++));
    for await (const { take, known, ...spoken } of inOrder(takesOf(service, order, part), NARRATORS * 2, speakTake)) {
      // Looking up and writing don't watch the signal, so without this a part made of known
      // stretches would run on after a stop.
      signal.throwIfAborted();
      await write(spoken.sound, take.name ? { name: take.name, room: spoken.room } : undefined);
      room = spoken.room ?? room;
      await pause(take.pause);
      if (known) found?.(take.characters);
      else heard?.(take.characters, spoken.sound.length / FRAME / OUTPUT_RATE);
    }
    if (part.ends) await pause(CHAPTER_END_MS);
  });
}
