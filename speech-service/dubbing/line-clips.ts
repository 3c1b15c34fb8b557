import { existsSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import * as v from 'valibot';
import type { DubSegment } from '#shared/wire/dub-line.ts';
import { readAs } from '#shared/utils/stored.ts';
import type { Service } from '../service.ts';
import { isWholeSound } from '../sound/whole-sound.ts';
import { CLIPS, type Dub } from './dubs.ts';
import { clipOfSpeaker } from './line-voices.ts';
import type { Manner } from './manner.ts';
import { planLine, type Speaking } from './plan-line.ts';
import { speakInto } from './speak-into.ts';
import type { TrackLine } from './track.ts';

const spokenClip = v.object({
  clip: v.string(),
  words: v.object({ start: v.number(), end: v.number() }),
  natural: v.number(),
  stretch: v.number(),
  room: v.number(),
});
type Spoken = v.InferOutput<typeof spokenClip>;

const factsIn = (line: TrackLine | undefined, clip: string) =>
  line?.clip === clip ? readAs(spokenClip, line) : undefined;

interface ClipOrder extends Manner {
  lines: readonly DubSegment[];
  language: string;
  recorded?: boolean | undefined;
}

/** The sounds of a dub's lines. Several are spoken at a time, and lines that are alike in everything share theirs. */
export class LineClips {
  readonly #service: Service;
  readonly #dub: Dub;
  readonly #order: ClipOrder;
  readonly #signal: AbortSignal;
  readonly #clips = new Map<string, Promise<Spoken>>();

  constructor(service: Service, dub: Dub, order: ClipOrder, signal: AbortSignal) {
    this.#service = service;
    this.#dub = dub;
    this.#order = order;
    this.#signal = signal;
  }

  /** `known`: what the track said of the line before. */
  async speak(speaking: Speaking & { known: TrackLine | undefined }): Promise<Spoken> {
    const plan = await planLine(this.#service, speaking, this.#order);
    const clip = plan.clipOf(this.#order.recorded === true);
    const spoken = this.#clips.get(clip) ?? this.#make(clip, speaking, plan);
    this.#clips.set(clip, spoken);
    return spoken;
  }

  async #make(
    clip: string,
    { line, said, known: before }: Parameters<LineClips['speak']>[0],
    { wish, slot, room }: Awaited<ReturnType<typeof planLine>>,
  ): Promise<Spoken> {
    const { lines, recorded = false, timing, fit } = this.#order;
    const dub = this.#dub;
    const facts = { name: `${CLIPS}/${clip}.json`, form: spokenClip };
    // A bundle brings the clips alone, but its track tells the same of them.
    const known = (await isWhole(dub, clip)) ? (dub.read(facts) ?? factsIn(before, clip)) : undefined;
    if (known) return known;

    const speaker = { speaker: line.profile_id, clip: clipOfSpeaker(dub, lines, line) };
    const fitted = await speakInto(
      this.#service,
      { ...wish, ...speaker, said, recorded, isLongWork: true },
      { slot, gap: room, timing, fit },
      dub.pathOf(`${CLIPS}/${clip}.wav`),
      this.#signal,
    );
    const spoken = { clip, room, ...fitted };
    await dub.write(facts, spoken);
    return spoken;
  }
}

/** One that a broken disk has cut off is removed, with whatever may have been made of it. */
export async function isWhole(dub: Dub, clip: string): Promise<boolean> {
  const path = dub.pathOf(`${CLIPS}/${clip}.wav`);
  if (!existsSync(path)) return false;
  if (await isWholeSound(path)) return true;
  await rm(path, { force: true });
  await dub.removeDerived();
  return false;
}
