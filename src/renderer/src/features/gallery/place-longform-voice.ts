import { tr } from '#page/i18n/index.ts';
import type { ProjectMode } from '#page/lib/longform/draft.ts';
import { editLongform, longformSession } from '#page/lib/longform/longform-session.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';

/** Gives a voice to the story or the audiobook that is being written, whose words and other voices stay. */
export function placeLongformVoice({ id, name }: VoiceProfile, target: ProjectMode): void {
  const { active, drafts } = longformSession.getState();
  if (active) throw new Error(tr('sidebarTools.wait'));
  if (target === 'audiobook') {
    editLongform('audiobook', { voice: id });
    return;
  }
  const { cast } = drafts.stories;
  if (cast.some(({ profileId }) => profileId === id)) return;
  editLongform('stories', { cast: [...cast, { id: crypto.randomUUID(), name, profileId: id }] });
}
