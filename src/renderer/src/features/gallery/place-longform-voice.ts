import { tr } from '#page/i18n/index.ts';
import { addressOfCharacter } from '#page/lib/longform/cast.ts';
import type { CastMember, ProjectMode } from '#page/lib/longform/draft.ts';
import { editLongform, longformSession } from '#page/lib/longform/longform-session.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';

/** The character of the story for whom somebody came here, by the part that the address names. */
export const characterAt = (part: string): CastMember | undefined =>
  longformSession.getState().drafts.stories.cast.find((_, at) => addressOfCharacter(at) === part);

/** What is being spoken keeps its voices. */
export function requireSilence(): void {
  if (longformSession.getState().active) throw new Error(tr('sidebarTools.wait'));
}

/**
 * Gives a voice to the story or the audiobook that is being written, whose words and other voices stay. Without a character
 * of the story, the voice joins its cast.
 */
export function placeLongformVoice({ id, name }: VoiceProfile, target: ProjectMode, character?: CastMember): void {
  requireSilence();
  const { drafts } = longformSession.getState();
  if (target === 'audiobook') {
    editLongform('audiobook', { voice: id });
    return;
  }
  const { cast } = drafts.stories;
  if (character) {
    const recast = cast.map((member) => (member.id === character.id ? { ...member, profileId: id } : member));
    editLongform('stories', { cast: recast });
    return;
  }
  if (cast.some(({ profileId }) => profileId === id)) return;
  editLongform('stories', { cast: [...cast, { id: crypto.randomUUID(), name, profileId: id }] });
}
