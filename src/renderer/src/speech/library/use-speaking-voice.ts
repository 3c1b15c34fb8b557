/*
 * Picks the id of the speaking voice by the path that shows: the profile linked to the design
 * draft in the design workspace, the one selected for cloning elsewhere.
 */
import { useCloneSetting } from '#page/lib/clone-settings.ts';
import { useShownPath } from '#page/lib/pages/shown-path.ts';
import { linkedDesignProfile } from '#page/lib/voices/design-draft.ts';
import { useDesignDraft } from '#page/lib/voices/design-draft-store.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import { speechKinds } from '../speech-kinds.ts';

/** The saved voice that speaks in the workspace that shows. */
export function useSpeakingVoice(): string | null {
  const { data: profiles } = useProfiles();
  const cloned = useCloneSetting('selectedProfileId');
  // Null when the draft is linked to no saved profile.
  const designed = useDesignDraft((draft) => linkedDesignProfile(draft, profiles)?.id ?? null);
  return useShownPath() === speechKinds.design.path ? designed : cloned;
}
