import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useCloneSetting } from '#page/lib/clone-settings.ts';
import { setWorkspace } from '#page/lib/layout/workspace-layout.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import { keepClipUnsaved, useProfileChoices, useReference } from '#page/lib/voices/reference-clip.ts';
import { useBuiltInSpeaker } from '#page/speech/composer/use-built-in-speaker.ts';
import { isCloneVoice } from '#page/speech/generation/clone-readiness.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import { focusScript } from '../script/script-panel.tsx';

/** Before the words comes the voice: one is chosen, a new clip is offered for saving, or the script can be written. */
export type ClonePhase = 'choosing' | 'saving' | 'composing';

export interface VoiceChoice {
  phase: ClonePhase;
  /** The saved voice in use, or else the clip. Neither is there while the voices load. */
  voice: VoiceProfile | undefined;
  clip: File | null;
  hasVoice: boolean;
  /** Asks for another voice; the present one stays until then. */
  change: () => void;
  finish: () => void;
  /** The clip was saved, or is used as it is: it isn't offered for saving again. */
  keepClip: () => void;
}

export function useVoiceChoice(): VoiceChoice {
  const profileId = useCloneSetting('selectedProfileId');
  const { data: profiles, isError } = useProfiles();
  const { file: clip, once, savedAs } = useReference();
  const choices = useProfileChoices();
  const [changing, setChanging] = useState(false);
  const builtIn = useBuiltInSpeaker();

  const voice = profiles?.find((one) => one.id === profileId && isCloneVoice(one));
  const hasVoice = profileId ? voice !== undefined : (clip?.size ?? 0) > 0;
  /** The chosen voice is most likely there: nobody has to choose again. */
  const awaited = profileId !== null && !profiles && !isError;
  const saving = !profileId && clip !== null && !once;
  const settle = () => {
    setChanging(false);
    setWorkspace({ panel: null });
  };

  // A voice that arrives, however it was chosen, ends the choice; so does a list that comes late.
  const previous = useRef({ hasVoice: false, profileId, clip, choices });
  const arrive = useEffectEvent(() => {
    const before = previous.current;
    previous.current = { hasVoice, profileId, clip, choices };
    const same = before.profileId === profileId && before.clip === clip && before.choices === choices;
    // While their clip was saved as this voice, somebody began to look for another one, or to record it.
    const undisturbed = changing && savedAs !== undefined && savedAs === profileId;
    if (!hasVoice || undisturbed || (before.hasVoice && same)) return;
    settle();
    // The form in which a clip is saved takes the focus by itself.
    if (!saving) focusScript();
  });
  useEffect(() => arrive(), [hasVoice, profileId, clip, choices]);

  const finish = () => {
    settle();
    if (!saving) focusScript();
  };
  return {
    phase: changing || !(hasVoice || awaited || builtIn) ? 'choosing' : saving ? 'saving' : 'composing',
    voice,
    clip,
    hasVoice,
    change: () => setChanging(true),
    finish,
    keepClip: () => {
      keepClipUnsaved();
      settle();
      focusScript();
    },
  };
}
