import { setTimeout as wait } from 'node:timers/promises';
import { replaceWhole } from '#node/files/replace-whole.ts';
import { inOrder } from '#shared/utils/in-order.ts';
import { requireEngine } from '../engines/catalogue.ts';
import type { Service } from '../service.ts';
import { OUTPUT_RATE } from '../speech/rates.ts';
import { pauseOf, roomOf } from '../speech/room-tone.ts';
import { readVoice } from '../speech/voice.ts';
import { writeWavPieces } from '../speech/wav-pieces.ts';
import { NARRATORS } from '../studio/narrators.ts';
import { prepare } from '../studio/studio.ts';
import type { Line } from './order.ts';
import type { Part, Sound } from './parts.ts';
import { trimmed } from './trimming.ts';

const BITS = 16;
const FRAME = BITS / 8;
/** Between two parts of one sentence that are spoken apart. */
const FLOWING_MS = 60;
/** Lets a listener notice that a chapter has ended. */
const CHAPTER_END_MS = 1000;

interface Take {
  speak: (signal: AbortSignal) => Promise<Uint8Array>;
  cutStart: boolean;
  cutEnd: boolean;
  pause: number;
  characters: number;
}

function* takesOf(service: Service, order: Sound, { language, lines }: Part): Generator<Take> {
  const engine = requireEngine(order.engine);
  const voices = order.voices.map((code) => readVoice(code)!);
  let before: Line | undefined;
  for (const line of lines) {
    const { text, speed, moods, seed, pause } = line;
    const cutStart = order.trimmed || before?.flows === true;
    before = line;
    if (!text) {
      yield { speak: async () => new Uint8Array(), cutStart, cutEnd: false, pause, characters: 0 };
      continue;
    }
    const voice = voices[line.voice]!;
    const craft = { ...order.craft, seed };
    const recorded = order.recorded ?? false;
    const wish = { text, said: text, engine, language, voice, speed, moods, craft, recorded, isLongWork: true };
    const { recital, sayLine } = prepare(service, wish);
    const { script, pauseFill: _, ...delivery } = recital;
    for (const [at, { words }] of script.entries()) {
      const ends = at === script.length - 1;
      yield {
        speak: (signal) => sayLine({ ...delivery, text: words, craft: { ...delivery.craft, seed: seed + at } }, signal),
        cutStart: at === 0 && cutStart,
        cutEnd: ends && (order.trimmed || line.flows === true),
        pause: ends ? (line.flows ? FLOWING_MS : pause) : 0,
        characters: words.length,
      };
    }
  }
}

/** Speaks into a file, with several stretches at work at a time. `heard` is told of each that is done. */
export function speakPart(
  service: Service,
  order: Sound,
  part: Part,
  path: string,
  signal: AbortSignal,
  heard: (characters: number, seconds: number) => void = () => {},
): Promise<void> {
  const { conditions } = service;
  const speakTake = async (take: Take) => {
    const sound = await take.speak(signal);
    if (take.characters > 0 && conditions.secondsPerCharacter > 0)
      await wait(conditions.secondsPerCharacter * take.characters * 1000, undefined, { signal });
    return { take, sound };
  };
  return replaceWhole(path, (draft) =>
    writeWavPieces(draft, { sampleRate: OUTPUT_RATE, bits: BITS }, async (write) => {
      // Until somebody speaks, the room is as quiet as one can be.
      let room = roomOf(new Uint8Array(), BITS);
      let pauses = 0;
      const pause = (milliseconds: number) =>
        write(pauseOf(milliseconds, BITS, order.pauseFill === 'room_tone' ? room : 0, pauses++));
      for await (const { take, sound } of inOrder(takesOf(service, order, part), NARRATORS * 2, speakTake)) {
        signal.throwIfAborted();
        const kept = trimmed(sound, take.cutStart, take.cutEnd);
        await write(kept);
        if (sound.length > 0) room = roomOf(sound, BITS);
        await pause(take.pause);
        heard(take.characters, kept.length / FRAME / OUTPUT_RATE);
      }
      if (part.ends) await pause(CHAPTER_END_MS);
    }),
  );
}
