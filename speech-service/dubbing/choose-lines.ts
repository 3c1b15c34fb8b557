import type { DubSegment } from '#shared/wire/dub-line.ts';
import type { Service } from '../service.ts';
import type { Dub } from './dubs.ts';
import { printOf, sayLine } from './fingerprint.ts';
import type { KeptOrder } from './order.ts';
import { isWhole } from './line-clips.ts';
import { castLines, type LineVoice } from './line-voices.ts';
import { planLine } from './plan-line.ts';
import { SHORTEST_SLOT_S } from './speak-into.ts';
import { readTrack, type TrackLine } from './track.ts';

/** What a generation has before it. */
export interface ChosenLines {
  order: KeptOrder;
  /** What the track said of each line, by its id. */
  before: ReadonlyMap<string, TrackLine>;
  /** The lines that say something. */
  wanted: readonly DubSegment[];
  /** Those of them that are spoken anew. */
  anew: ReadonlySet<DubSegment>;
  voiceFor: (line: DubSegment) => Promise<LineVoice>;
  /** The pause behind a line. */
  gapAfter: (line: DubSegment) => number;
}

export async function chooseLines(
  service: Service,
  dub: Dub,
  asked: KeptOrder,
  signal: AbortSignal,
): Promise<ChosenLines> {
  const { lines, code, instruct, match } = asked;
  const before = new Map(readTrack(dub, code)?.lines.map((line) => [line.id, line]));
  const whole = new Set<string>();
  for (const { id, clip } of before.values()) if (clip && (await isWhole(dub, clip))) whole.add(id);
  const wanted = lines.filter((line) => line.text.trim() && line.end - line.start > SHORTEST_SLOT_S);
  /** Another project of the same film may have had the line spoken since. */
  const isOthers = ({ id }: DubSegment) => {
    const [known, heard] = [before.get(id), asked.heard?.[id]];
    return known !== undefined && heard !== undefined && printOf(known) !== heard;
  };
  const isWanted = (line: DubSegment) =>
    !asked.only || asked.only.includes(line.id) || !whole.has(line.id) || isOthers(line);

  const voiceFor = await castLines(service, dub, wanted, { instruct, follow: match === 'per_line' }, signal);
  const gapAfter = (line: DubSegment) => {
    const next = lines.find((other) => other.start >= line.end && other !== line);
    return Math.max(0, (next?.start ?? Math.max(line.end, dub.facts.seconds ?? line.end)) - line.end);
  };
  /** One line that is as it was is enough. */
  const tellRecorded = async () => {
    for (const line of wanted) {
      const { clip, turn = 0 } = before.get(line.id) ?? {};
      // The voice of a line that isn't to be spoken may be gone.
      const { voice } = (clip && (await voiceFor(line).catch(() => undefined))) || {};
      if (!voice) continue;
      const said = sayLine(service, line, code);
      const { clipOf } = await planLine(service, { line, said, voice, gap: gapAfter(line), turn }, asked);
      const told = [false, true].find((recorded) => clipOf(recorded) === clip);
      if (told !== undefined) return told;
    }
    return false;
  };
  const order = { ...asked, recorded: asked.recorded ?? (await tellRecorded()) };
  return { order, before, wanted, anew: new Set(wanted.filter(isWanted)), voiceFor, gapAfter };
}
