import { Fingerprint, WandSparkles, type LucideIcon } from 'lucide-react';
import type { PlainKey } from '#page/i18n/index.ts';
import type { WorkspaceAddress } from '#page/lib/pages/addresses.ts';
import { openDesignProfile } from '#page/lib/voices/design-draft-store.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import type { HistoryTake } from '#shared/wire/takes.ts';
import { reuseDesignTake } from './takes/reuse-design-take.ts';
import { reuseTake } from './takes/take-memory.ts';
import { chooseCloneVoice } from './voices/choose-clone-voice.ts';

/** How a voice was made, and a take with it. */
export type SpeechKind = VoiceProfile['kind'];

export interface KindRow {
  /** Its workspace. Voices and takes of the kind are listed once there is a page. */
  path: WorkspaceAddress;
  icon: LucideIcon;
  /** What its workspace is called. */
  title: PlainKey;
  /** Stands for a voice whose name isn't known. */
  voice: PlainKey;
  /** What going there is reported as, should it fail. */
  tasks: { reuse: string; open: string };
  /** Have the workspace speak with a saved voice, or put it back to how it was for a take. */
  chooseVoice?: (voice: VoiceProfile) => void;
  reuseTake?: (take: HistoryTake) => void;
}

export const speechKinds: Readonly<Record<SpeechKind, KindRow>> = {
  clone: {
    path: '/clone',
    icon: Fingerprint,
    title: 'clone.title',
    voice: 'projects.cloned_voice',
    tasks: { reuse: 'Reuse take in voice cloning', open: 'Open cloned take' },
    chooseVoice: chooseCloneVoice,
    reuseTake,
  },
  design: {
    path: '/design',
    icon: WandSparkles,
    title: 'designWorkspace.title',
    voice: 'projects.designed_voice',
    tasks: { reuse: 'Reuse take in voice design', open: 'Open design take' },
    chooseVoice: openDesignProfile,
    reuseTake: reuseDesignTake,
  },
};

/** Of a take; null for conversions and the like, which are listed where they are made. */
export function kindOfTake({ mode }: HistoryTake): SpeechKind | null {
  if (!mode) return 'clone';
  return Object.hasOwn(speechKinds, mode) ? (mode as SpeechKind) : null;
}
