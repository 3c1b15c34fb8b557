import { tr } from '#page/i18n/index.ts';
import { NARRATOR_ID, nextCastColor } from './cast.ts';
import type { CastMember, StoryTrack } from './draft.ts';
import type { AttributedLine } from './speakers/shown-name.ts';
import { wholeNames } from './speakers/whole-names.ts';

/** An id for a new character that nobody in the cast has. */
export function characterId(name: string, cast: readonly Pick<CastMember, 'id'>[]): string {
  const slug =
    name
      .toLowerCase()
      .replace(/[^a-z0-9]+/g, '-')
      .replace(/^-|-$/g, '') || 'char';
  const taken = new Set(cast.map(({ id }) => id));
  let id = slug;
  for (let count = 2; taken.has(id); count++) id = `${slug}-${count}`;
  return id;
}

const nameKey = (name: string) => name.trim().toLowerCase();

/**
 * A cast for the lines of a text. Characters without a voice get the saved one of their name, the others take
 * turns with the rest, first with those that nobody speaks with. The narrator, who speaks right beside them all, has a voice
 * alone as long as there are others: the main one, if there is one, since lines that are there already speak with it.
 */
export function buildAutoCast(
  lines: readonly AttributedLine[],
  cast: readonly CastMember[] = [],
  profiles: readonly { id: string; name: string }[] = [],
  mainVoice: string | null = null,
): { cast: CastMember[]; tracks: Pick<StoryTrack, 'character' | 'text'>[]; speakers: string[] } {
  const speakers = [...new Set(lines.map(({ speaker }) => speaker))];
  const members = cast.map((member) => ({ ...member }));
  const whole = wholeNames([...speakers, ...profiles.map(({ name }) => name)]);
  const own = new Map([
    // Anna's voice is for Anna Berg, unless she has one of her own.
    ...profiles.map(({ id, name }) => [nameKey(whole.get(name)!), id] as const),
    ...profiles.map(({ id, name }) => [nameKey(name), id] as const),
  ]);
  const namesakes = speakers.map((name) => own.get(nameKey(name)) ?? null);
  const taken = new Set([...namesakes, ...members.map(({ profileId }) => profileId)]);
  const voices = profiles
    .map(({ id }) => id)
    .toSorted((one, other) => Number(taken.has(one)) - Number(taken.has(other)));
  const ids = new Map<string, string>();
  for (const name of speakers) {
    const lower = name.toLowerCase();
    const shown = lower === NARRATOR_ID ? tr('stories.speakerNone') : name;
    let member = members.find(
      (other) =>
        (lower === NARRATOR_ID && other.id === NARRATOR_ID) ||
        [lower, shown.toLowerCase()].includes(other.name.toLowerCase()),
    );
    if (!member) {
      member = {
        id: characterId(name, members),
        name: shown,
        ...(lower === NARRATOR_ID && { isUnnamed: true }),
        color: nextCastColor(members),
        profileId: null,
      };
      members.push(member);
    }
    ids.set(name, member.id);
  }
  const narrator = members.find(({ id }) => id === NARRATOR_ID);
  if (narrator && !mainVoice) narrator.profileId ||= own.get(NARRATOR_ID) ?? voices[0] ?? null;
  const others = voices.filter((id) => id !== (narrator?.profileId || mainVoice));
  const turns = others.length > 0 ? others : voices;
  let given = 0;
  for (const [name, id] of ids) {
    const member = members.find((one) => one.id === id)!;
    if (member !== narrator) member.profileId ||= own.get(nameKey(name)) ?? turns[given++ % turns.length] ?? null;
  }
  const tracks = lines.map(({ speaker, text }) => ({ character: ids.get(speaker)!, text }));
  return { cast: members, tracks, speakers };
}
