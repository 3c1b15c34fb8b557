/*
 * Assigns each line the speaker whose heard stretches overlap it longest, walking both lists
 * forward together, so both must be in order of time.
 */
import { autoProfileId } from '#shared/utils/auto-profile-id.ts';
import type { DubSegment } from '#shared/wire/dub-line.ts';

/** Gives lines from elsewhere the speakers who were heard at their times, and these their own voices. */
export function nameSpeakers(lines: readonly DubSegment[], heard: readonly DubSegment[]): DubSegment[] {
  let first = 0;
  return lines.map((line) => {
    // Stretches passed here are never looked at again, which holds only while later lines don't
    // start earlier.
    while (first < heard.length && heard[first]!.end <= line.start) first++;
    const seconds = new Map<string, number>();
    for (let at = first; at < heard.length && heard[at]!.start < line.end; at++) {
      const { start, end, speaker_id: speaker } = heard[at]!;
      const shared = Math.min(end, line.end) - Math.max(start, line.start);
      if (speaker && shared > 0) seconds.set(speaker, (seconds.get(speaker) ?? 0) + shared);
    }
    const [loudest] = [...seconds].toSorted((one, other) => other[1] - one[1]);
    // A speaker that the line already names wins over the one heard.
    const speaker = line.speaker_id ?? loudest?.[0];
    return speaker ? { ...line, speaker_id: speaker, profile_id: autoProfileId(speaker) } : line;
  });
}
