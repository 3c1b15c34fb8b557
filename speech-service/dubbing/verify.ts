import { toThousandths } from '#shared/utils/to-thousandths.ts';
import type { DubQcResult, QcAnswer } from '#shared/wire/dubbing.ts';
import type { Service } from '../service.ts';
import { CLIPS, type Dub } from './dubs.ts';
import { dubbedSound } from './previews.ts';
import { requireTrack, timeOf } from './track.ts';

/** So large a part of its words may differ before a line needs a look. */
const MOST_DRIFT = 0.2;

const wordsOf = (text: string): string[] => text.toLowerCase().match(/[\p{L}\p{N}]+/gu) ?? [];

/** How much of a text is missing from what was heard, from 0 to 1. */
function driftOf(wanted: string, heard: string) {
  const words = wordsOf(wanted);
  const left = wordsOf(heard);
  const missing = words.filter((word) => {
    const at = left.indexOf(word);
    if (at >= 0) left.splice(at, 1);
    return at < 0;
  });
  return (missing.length + left.length) / Math.max(1, words.length + left.length);
}

/** Listens to a dub as its viewers hear it, and compares that with the lines. */
export async function verify(service: Service, dub: Dub, code: string, signal: AbortSignal): Promise<QcAnswer> {
  const track = requireTrack(dub, code);
  const time = timeOf(track);
  const background = dub.facts.hasBackground === true;
  const path = await dubbedSound(service, dub, { code, background, level: 1 }, signal);
  const spoken = track.lines.filter(({ clip }) => clip);
  const clips = spoken.map(({ clip, start }) => ({ path: dub.pathOf(`${CLIPS}/${clip}.wav`), at: time.at(start) }));
  const heard = (await service.workshop.run('checkDub', { path, clips }, signal)) ?? [];
  const segments = spoken.map(({ id, text, start }, at): DubQcResult => {
    const found = heard[at];
    const drift = toThousandths(driftOf(text, found?.text ?? ''));
    const measured = found && start + found.start - clips[at]!.at;
    return {
      seg_id: id,
      drift,
      flagged: drift > MOST_DRIFT,
      recognized_text: found?.text ?? '',
      measured_start: measured === undefined ? null : toThousandths(measured),
      measured_end: measured === undefined ? null : toThousandths(measured + found!.seconds),
    };
  });
  return { segments, flagged_count: segments.filter(({ flagged }) => flagged).length, total: segments.length };
}
