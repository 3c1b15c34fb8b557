import { tr } from '#page/i18n/index.ts';
import { isRecord } from '#shared/utils/parse-record.ts';
import type { MergePart } from '#shared/wire/dub-line.ts';
import { autoProfileId } from '#shared/utils/auto-profile-id.ts';
import { withFields } from './line-fields.ts';
import type { DubLine } from './line.ts';

/** Every speaker once, in the order in which they first speak. */
export function castSpeakers(lines: readonly DubLine[] = []): string[] {
  const speakers = lines.flatMap((line) => [
    line.speaker_id,
    ...(line.merge_parts ?? []).map((part) => part.speaker_id),
  ]);
  return [...new Set(speakers.filter((speaker): speaker is string => Boolean(speaker)))];
}

/**
 * What each speaker is cast with, in the order of the cast: the voice of their first line, or else of their first part
 * of a merged one. "" is the session's own.
 */
export function castVoices(lines: readonly DubLine[]): ReadonlyMap<string, string> {
  const own = new Map<string | undefined, string>();
  const within = new Map<string | undefined, string>();
  for (const line of lines) {
    if (!own.has(line.speaker_id)) own.set(line.speaker_id, line.profile_id ?? '');
    for (const part of line.merge_parts ?? [])
      if (!within.has(part.speaker_id)) within.set(part.speaker_id, part.profile_id ?? '');
  }
  return new Map(castSpeakers(lines).map((speaker) => [speaker, own.get(speaker) || within.get(speaker) || '']));
}

/** Where the speaker is heard whose voice from the source a line is spoken in. */
export const heardWith = (lines: readonly DubLine[], { profile_id: voice }: DubLine) =>
  voice?.startsWith('auto:')
    ? lines.filter((line) => line.profile_id === voice).map(({ start, end }) => ({ start, end }))
    : undefined;

/** The speaker's voice everywhere, also within merged lines. "" is the session's own voice. */
export function assignSpeakerProfile(lines: readonly DubLine[], speaker: string, voice: string): DubLine[] {
  const recast = (parts: MergePart[] | undefined) =>
    parts?.map((part) => (part.speaker_id === speaker ? { ...part, profile_id: voice } : part));
  return lines.map((line) => {
    const speaks = line.speaker_id === speaker;
    if (!speaks && !line.merge_parts?.some((part) => part.speaker_id === speaker)) return line;
    const words = Object.entries(line.words).map(([code, known]) => [
      code,
      withFields(known, { merge_parts: recast(known.merge_parts) }),
    ]);
    return withFields(line, {
      ...(speaks && { profile_id: voice }),
      merge_parts: recast(line.merge_parts),
      words: Object.fromEntries(words) as DubLine['words'],
    });
  });
}

/** Gives the lines without a voice that of their speaker in the source, where one could be made. */
export function applySpeakerCloneDefaults(lines: DubLine[] = [], clones?: unknown): DubLine[] {
  if (!isRecord(clones) || !Array.isArray(lines)) return lines;
  return lines.map((line) =>
    line.speaker_id && !line.profile_id && clones[line.speaker_id]
      ? { ...line, profile_id: autoProfileId(line.speaker_id) }
      : line,
  );
}

/** A name for one speaker more, made as the backend makes them. */
export function nextDubSpeakerId(lines: readonly DubLine[]): string {
  const taken = new Set(castSpeakers(lines));
  let number = taken.size + 1;
  while (taken.has(tr('dub.speaker_numbered', { number }))) number++;
  return tr('dub.speaker_numbered', { number });
}
