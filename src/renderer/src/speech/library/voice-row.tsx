import { Pencil, Trash2 } from 'lucide-react';
import { PreviewButton } from '#page/components/voices/preview-button.tsx';
import { ProfileAvatar } from '#page/components/voices/profile-avatar.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useTtsReadiness } from '#page/lib/engines/tts-readiness.ts';
import { formatRelative } from '#page/lib/format/relative-time.ts';
import type { VoiceProfile } from '#page/lib/voices/profile-requests.ts';
import { speechKinds } from '../speech-kinds.ts';
import { LibraryRow, RowTool } from './library-row.tsx';

interface VoiceRowProps {
  voice: VoiceProfile;
  chosen: boolean;
  onChoose: (voice: VoiceProfile) => void;
  onEdit: (voice: VoiceProfile) => void;
  onDelete: (voice: VoiceProfile) => void;
}

export function VoiceRow({ voice, chosen, onChoose, onEdit, onDelete }: VoiceRowProps) {
  const { t, i18n } = useTranslation();
  const ttsBlocker = useTtsReadiness();
  const { name, image_url, created_at } = voice;
  const { icon: Mark, voice: kind } = speechKinds[voice.kind];
  const age = formatRelative(created_at, i18n.language);
  return (
    <LibraryRow
      chosen={chosen}
      whose={name}
      aria-label={name}
      title={[name, age].filter(Boolean).join(' · ')}
      className="[--tools:5.25rem]"
      onClick={() => onChoose(voice)}
      tools={
        <>
          {(voice.kind === 'design' || voice.ref_audio_path || voice.locked_audio_path) && (
            <PreviewButton profile={voice} ttsBlocker={ttsBlocker} disabledLabel={t('engines.none_ready_title')} />
          )}
          <RowTool label={t('paneActions.edit')} onClick={() => onEdit(voice)}>
            <Pencil />
          </RowTool>
          <RowTool label={t('clone.delete_profile')} onClick={() => onDelete(voice)}>
            <Trash2 />
          </RowTool>
        </>
      }
    >
      <ProfileAvatar name={name} imageUrl={image_url} />
      <span dir="auto" className="truncate">
        {name}
      </span>
      <span title={t(kind)} className="text-icon-muted">
        <Mark aria-hidden className="size-3.5" />
      </span>
    </LibraryRow>
  );
}
