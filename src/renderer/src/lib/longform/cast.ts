import type { CastMember, StoryTrack } from './draft.ts';

export const CAST_COLORS = [
  '#fabd2f',
  '#d3869b',
  '#83a598',
  '#b8bb26',
  '#fe8019',
  '#8ec07c',
  '#fb4934',
  '#458588',
] as const;

/** A colour that nobody has yet; once all are taken they come round again. */
export function nextCastColor(cast: readonly Pick<CastMember, 'color'>[] = []): string {
  const taken = new Set(cast.map(({ color }) => color));
  return CAST_COLORS.find((color) => !taken.has(color)) ?? CAST_COLORS[cast.length % CAST_COLORS.length]!;
}

/** Who speaks a line that names nobody. The cast may have a narrator of its own, who has the same id. */
export const NARRATOR_ID = 'narrator';

/** The cast as people read it. */
export const namedCast = (cast: readonly CastMember[], narrator: string): CastMember[] =>
  cast.map((member) => (member.isUnnamed ? { ...member, name: narrator } : member));

export const speakerOf = (track: Pick<StoryTrack, 'character'>): string => track.character || NARRATOR_ID;

/** The voice that a line of a story speaks in; null is the default voice. */
export const effectiveProfile = (
  track: Pick<StoryTrack, 'character' | 'profileId'>,
  cast: readonly CastMember[],
): string | null => track.profileId || cast.find(({ id }) => id === speakerOf(track))?.profileId || null;

/** The voice given to a name of the manuscript, or an empty text. */
export function castVoice(voiceCast: Readonly<Record<string, unknown>>, name: string): string {
  const voice = Object.hasOwn(voiceCast, name) ? voiceCast[name] : '';
  return typeof voice === 'string' ? voice : '';
}

/** How an address names a character. What they are called would stand in reports, too. */
export const addressOfCharacter = (at: number): string => `character-${at + 1}`;
