import { Fingerprint, Trash2 } from 'lucide-react';
import { AudioPreviewButton } from '#page/components/media/audio-preview-button.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { ProfileAvatar } from '#page/components/voices/profile-avatar.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { profileAudioUrl } from '#page/lib/api/urls.ts';
import { formatRelative } from '#page/lib/format/relative-time.ts';
import type { VoiceProfile } from '#page/lib/voices/profile-requests.ts';
import { LibraryRow } from './library-row.tsx';

interface VoiceRowProps {
  voice: VoiceProfile;
  chosen: boolean;
  onChoose: (voice: VoiceProfile) => void;
  onDelete: (voice: VoiceProfile) => void;
}

export function VoiceRow({ voice, chosen, onChoose, onDelete }: VoiceRowProps) {
  const { t, i18n } = useTranslation();
  const { id, name, image_url, audio_url, ref_audio_path, locked_audio_path, created_at } = voice;
  const age = formatRelative(created_at, i18n.language);
  return (
    <LibraryRow
      chosen={chosen}
      aria-label={name}
      title={[name, age].filter(Boolean).join(' · ')}
      className="[--tools:4rem]"
      onClick={() => onChoose(voice)}
      tools={
        <>
          {(ref_audio_path || locked_audio_path) && (
            <AudioPreviewButton src={profileAudioUrl(id, audio_url)} source={`profile-${id}`} />
          )}
          <Button
            variant="ghost"
            size="icon-xs"
            aria-label={t('clone.delete_profile')}
            title={t('clone.delete_profile')}
            onClick={() => onDelete(voice)}
          >
            <Trash2 />
          </Button>
        </>
      }
    >
      <ProfileAvatar name={name} imageUrl={image_url} />
      <span dir="auto" className="truncate">
        {name}
      </span>
      <Fingerprint aria-hidden className="size-3.5" />
    </LibraryRow>
  );
}
