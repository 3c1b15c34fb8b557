import { useQueryClient } from '@tanstack/react-query';
import { AudioPreviewButton } from '#page/components/media/audio-preview-button.tsx';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { profileAudioUrl } from '#page/lib/api/sound-addresses.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';

interface PreviewButtonProps {
  profile: Pick<VoiceProfile, 'id' | 'name' | 'kind' | 'audio_url' | 'ref_audio_path' | 'locked_audio_path'>;
  /** Set while no engine can speak. */
  ttsBlocker: unknown;
  disabledLabel: string;
  wave?: boolean;
}

/** Lets a saved voice be heard. A designed one that has no clip yet is spoken by the backend at the first press. */
export function PreviewButton({ profile, ttsBlocker, disabledLabel, wave = false }: PreviewButtonProps) {
  const client = useQueryClient();
  const { id, name, kind, audio_url, ref_audio_path, locked_audio_path } = profile;
  const clip = { name, src: profileAudioUrl(id, audio_url), source: `profile-${id}`, wave };
  if (kind !== 'design' || ref_audio_path || locked_audio_path) return <AudioPreviewButton {...clip} />;
  return (
    <AudioPreviewButton
      {...clip}
      activity="synthesis"
      disabled={Boolean(ttsBlocker)}
      disabledLabel={disabledLabel}
      // Its record has the new clip now.
      onReady={() => void client.invalidateQueries({ queryKey: queryKeys.profiles })}
    />
  );
}
