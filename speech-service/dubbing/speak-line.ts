/*
 * Turns the lines of a dub into lines of its track, one call for each. Lines that aren't wanted
 * come back without a clip, those that needn't be spoken anew keep what they had, and the rest go
 * through the clips that all calls share. A `turn` goes along with each spoken line and rises when
 * the same line is asked for again.
 */
import type { DubSegment } from '#shared/wire/dub-line.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import type { Dub } from './dubs.ts';
import { readEarlier } from './earlier-lines.ts';
import { fingerprint, printOf, sayLine, soundPrint } from './fingerprint.ts';
import { LineClips } from './line-clips.ts';
import type { ChosenLines } from './choose-lines.ts';
import type { TrackLine } from './track.ts';

/** Gives each line as the finished track has it, and has it spoken where that is planned. */
export function lineSpeaker(
  service: Service,
  dub: Dub,
  { order, before, wanted, anew, voiceFor, gapAfter }: ChosenLines,
  ending: AbortSignal,
): (line: DubSegment) => Promise<TrackLine> {
  const earlier = readEarlier(dub);
  const clips = new LineClips(service, dub, order, ending);
  return async (line) => {
    ending.throwIfAborted();
    const { id, start, end } = line;
    const known = before.get(id);
    const told = {
      id,
      start,
      end,
      text: line.text,
      gain: line.gain ?? 1,
      ...(line.cue_source_id && { cue: line.cue_source_id }),
    };
    const said = sayLine(service, line, order.code);
    const hash = fingerprint({ ...line, text: said }, order.code, order);
    const slot = end - start;
    if (!wanted.includes(line)) return { ...told, hash, slot };
    // `told` comes last, so the present times, text and gain win over the known ones.
    if (!anew.has(line)) return { ...known!, ...told };
    // Asking for the same line again means that it should sound different.
    const print = soundPrint(hash, told);
    const isSame = known && printOf(known) === print;
    // A line already stamped with the present generation count keeps its turn, so going over it
    // twice raises it only once.
    const again = order.only?.includes(id) && isSame && known.order !== dub.facts.generations;
    // Going back to an earlier wording takes up its turn again. Without any match the turn is 0,
    // and a turn of 1 asked for again becomes 2.
    const last = isSame ? known : (earlier.get(print) ?? (known?.hash === hash ? known : undefined));
    const turn = (last?.turn ?? 0) + (again ? 1 : 0);
    const { voice, volume } = await voiceFor(line);
    const spoken = await clips
      .speak({ line, said, voice, gap: gapAfter(line), turn, known })
      .catch((error: unknown) => {
        // A stop or an unexpected error passes unchanged; only a refusal is told which line it
        // belongs to.
        if (ending.aborted || !(error instanceof Refusal)) throw error;
        const { status, body, cause } = error;
        throw new Refusal(status, body['detail'], { ...body, segment_id: id, stage: 'speech' }, { cause });
      });
    return { ...told, ...spoken, volume, hash, slot, turn, order: dub.facts.generations };
  };
}
