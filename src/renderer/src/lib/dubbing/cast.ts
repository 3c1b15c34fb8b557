import { isRecord } from '#shared/utils/parse-record.ts';
import type { DubSegment, MergePart } from '#shared/wire/dub-line.ts';
import { autoProfileId } from '#shared/utils/auto-profile-id.ts';

/** The parts of a merged line, also after its words were edited: their speakers stay in the cast. */
export function castParts({ merge_parts: parts, merge_parts_original: original }: DubSegment): MergePart[] {
  const known = Array.isArray(parts) && parts.length > 0 ? parts : original;
  return Array.isArray(known) ? known.filter((part: MergePart | null) => part !== null) : [];
}

/** Every speaker once, in the order in which they first speak. */
export function castSpeakers(lines: readonly DubSegment[] = []): string[] {
  const speakers = lines.flatMap((line) => [line.speaker_id, ...castParts(line).map((part) => part.speaker_id)]);
  return [...new Set(speakers.filter((speaker): speaker is string => Boolean(speaker)))];
}

/**
 * What each speaker is cast with, in the order of the cast: the voice of their first line, or else of their first part
 * of a merged one. "" is the session's own.
 */
export function castVoices(lines: readonly DubSegment[]): string[] {
  const own = new Map<string | undefined, string>();
  const within = new Map<string | undefined, string>();
  for (const line of lines) {
    if (!own.has(line.speaker_id)) own.set(line.speaker_id, line.profile_id ?? '');
    for (const part of castParts(line))
      if (!within.has(part.speaker_id)) within.set(part.speaker_id, part.profile_id ?? '');
  }
  return castSpeakers(lines).map((speaker) => own.get(speaker) || within.get(speaker) || '');
}

/** The speaker's voice everywhere, also within merged lines. "" is the session's own voice. */
export function assignSpeakerProfile(lines: readonly DubSegment[], speaker: string, voice: string): DubSegment[] {
  const recast = (parts: MergePart[]) =>
    parts.map((part) => (part?.speaker_id === speaker ? { ...part, profile_id: voice } : part));
  return lines.map((line) => {
    const speaks = line.speaker_id === speaker;
    if (!speaks && !castParts(line).some((part) => part.speaker_id === speaker)) return line;
    return {
      ...line,
      ...(speaks && { profile_id: voice }),
      ...(line.merge_parts && { merge_parts: recast(line.merge_parts) }),
      ...(line.merge_parts_original && { merge_parts_original: recast(line.merge_parts_original) }),
    };
  });
}

/** Gives the lines without a voice that of their speaker in the source, where one could be made. */
export function applySpeakerCloneDefaults(lines: DubSegment[] = [], clones?: unknown): DubSegment[] {
  if (!isRecord(clones) || !Array.isArray(lines)) return lines;
  return lines.map((line) =>
    line.speaker_id && !line.profile_id && clones[line.speaker_id]
      ? { ...line, profile_id: autoProfileId(line.speaker_id) }
      : line,
  );
}

/** A name for one speaker more, made as the backend makes them. */
export function nextDubSpeakerId(lines: readonly DubSegment[]): string {
  const taken = new Set(castSpeakers(lines));
  let number = taken.size + 1;
  while (taken.has(`Speaker ${number}`)) number++;
  return `Speaker ${number}`;
}
