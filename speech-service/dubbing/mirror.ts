/*
 * Compares each line's loudness and pitch with the middle of all lines by the same speaker and
 * returns words such as "loud, calm". Results keep the order of the lines.
 */
import type { MirroredLine } from '#shared/wire/dubbing.ts';
import type { Service } from '../service.ts';
import type { Dub } from './dubs.ts';
import type { DubSegment } from '#shared/wire/dub-line.ts';
import { middleOf } from '../hearing/measure-speech.ts';
import { measure } from './line-voices.ts';

/** What differs less is how people speak anyway. */
const LOUDER_DB = 4;
const HIGHER_OCTAVES = 0.2;
const SHORTEST_S = 0.5;

/** Puts into words how each line is spoken, measured against its speaker's other lines. */
export async function mirrorDelivery(
  service: Service,
  dub: Dub,
  lines: readonly DubSegment[],
  signal: AbortSignal,
): Promise<MirroredLine[]> {
  const deliveries = await measure(service, dub, lines, signal);
  const speakers = new Set(lines.map((line) => line.speaker_id ?? ''));
  // Deliveries carry no speaker, so their position has to match that in `lines`. Lines without a
  // speaker form one group.
  const deliveriesOf = (speaker: string) => deliveries.filter((_, at) => (lines[at]?.speaker_id ?? '') === speaker);
  const usual = new Map([...speakers].map((speaker) => [speaker, middleOf(deliveriesOf(speaker))]));
  return lines.map(({ id, start, end, speaker_id: speaker }, at): MirroredLine => {
    const heard = deliveries[at];
    const middle = usual.get(speaker ?? '');
    // A pitch of zero would make the logarithm below useless. Without a measurement the direction
    // is empty, as for ordinary speech; `measured` tells them apart.
    if (!heard || !middle || heard.hertz <= 0 || end - start < SHORTEST_S)
      return { id, direction: '', measured: false };
    const louder = heard.decibels - middle.decibels;
    // 240 Hz against a middle of 200 is 0.26 octaves, hence "excited".
    const higher = Math.log2(heard.hertz / middle.hertz);
    const words = [
      louder > LOUDER_DB ? 'loud' : louder < -LOUDER_DB ? 'quiet' : '',
      higher > HIGHER_OCTAVES ? 'excited' : higher < -HIGHER_OCTAVES ? 'calm' : '',
    ];
    return { id, direction: words.filter(Boolean).join(', '), measured: true };
  });
}
