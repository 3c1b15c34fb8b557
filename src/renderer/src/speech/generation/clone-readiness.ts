import { useStore } from 'zustand';
import { cloneSettingsStore, useCloneSetting } from '#page/lib/clone-settings.ts';
import { isPresetOnly, useEngines } from '#page/lib/engines/engines.ts';
import { useTtsReadiness } from '#page/lib/engines/tts-readiness.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import { useRecordingBusy, useReference } from '#page/lib/voices/reference-clip.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';

/** The first thing that keeps a cloned take from starting. */
export type CloneInputsBlocker = 'preparing' | 'reference' | 'loading' | 'text' | 'engine';

interface CloneInputs {
  text: string;
  profileId: string | null;
  /** Absent while the list loads. */
  profiles: readonly VoiceProfile[] | undefined;
  fileSize: number;
  busy?: boolean;
  needsReference?: boolean;
}

/** The voice that comes with the application, to be heard before any engine is there. */
export const DEMO_PROFILE_ID = 'demo0001';

/** A saved voice can speak for a cloned take only with a recording of its own. */
export const isCloneVoice = ({ kind, ref_audio_path }: VoiceProfile): boolean =>
  kind === 'clone' && Boolean(ref_audio_path);

export function cloneBlocker(inputs: CloneInputs): CloneInputsBlocker | null {
  const { text, profileId, profiles, fileSize, busy = false, needsReference = true } = inputs;
  if (busy) return 'preparing';
  if (needsReference && profileId) {
    if (!profiles) return 'loading';
    if (!profiles.some((voice) => voice.id === profileId && isCloneVoice(voice))) return 'reference';
  } else if (needsReference && fileSize <= 0) return 'reference';
  return text.trim() ? null : 'text';
}

/** The demo stands in for making takes while nothing can speak and its voice is chosen. */
export function useCloneDemo(): boolean {
  const demoChosen = useCloneSetting('selectedProfileId') === DEMO_PROFILE_ID;
  return useTtsReadiness() === 'engine' && demoChosen;
}

export function useCloneInputsReadiness(): CloneInputsBlocker | null {
  const demo = useCloneDemo();
  const { data, isError } = useProfiles();
  const { file, pending } = useReference();
  const recording = useRecordingBusy();
  const { activeTts } = useEngines();
  // Judged inside the subscription: this is drawn again when the answer changes, not with every letter.
  const blocker = useStore(cloneSettingsStore, ({ text, selectedProfileId }) =>
    cloneBlocker({
      text,
      profileId: selectedProfileId,
      profiles: data ?? (isError ? [] : undefined),
      fileSize: file?.size ?? 0,
      busy: recording || pending === true,
      needsReference: !isPresetOnly(activeTts),
    }),
  );
  return demo ? 'engine' : blocker;
}
