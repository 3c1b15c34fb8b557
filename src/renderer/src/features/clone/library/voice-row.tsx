/*
 * Draws one saved voice as a row of the library: picture, name and a mark, with buttons to
 * preview, edit and delete it. The row keeps no state. A press on it or on a button hands the
 * whole profile to the matching callback, and the parent decides what follows.
 */
import { Fingerprint, Pencil, Trash2 } from 'lucide-react';
import { Button } from '#page/components/ui/button.tsx';
import { PreviewButton } from '#page/components/voices/preview-button.tsx';
import { ProfileAvatar } from '#page/components/voices/profile-avatar.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useTtsReadiness } from '#page/lib/engines/tts-readiness.ts';
import { formatRelative } from '#page/lib/format/relative-time.ts';
import type { VoiceProfile } from '#page/lib/voices/profile-requests.ts';
import { LibraryRow } from './library-row.tsx';

interface VoiceRowProps {
  voice: VoiceProfile;
  /**
   * Set by the parent; a press on the row doesn't mark it by itself.
   */
  chosen: boolean;
  onChoose: (voice: VoiceProfile) => void;
  onEdit: (voice: VoiceProfile) => void;
  onDelete: (voice: VoiceProfile) => void;
}

export function VoiceRow({ voice, chosen, onChoose, onEdit, onDelete }: VoiceRowProps) {
  const { t, i18n } = useTranslation();
  // Concerns the preview alone. Choosing, editing and deleting a voice stay possible while no
  // engine is ready.
  const ttsBlocker = useTtsReadiness();
  const { name, image_url, created_at } = voice;
  // Joined to the name for the tooltip, where filter(Boolean) drops an empty part: "Ada" and "2
  // days ago" give "Ada · 2 days ago", and without an age there is just "Ada", with no dot left
  // over. The preview button further down needs something to play: a designed voice, or one with a
  // reference or locked audio path.
  const age = formatRelative(created_at, i18n.language);
  return (
    <LibraryRow
      chosen={chosen}
      aria-label={name}
      title={[name, age].filter(Boolean).join(' · ')}
      className="[--tools:5.25rem]"
      onClick={() => onChoose(voice)}
      tools={
        <>
          {(voice.kind === 'design' || voice.ref_audio_path || voice.locked_audio_path) && (
            <PreviewButton profile={voice} ttsBlocker={ttsBlocker} disabledLabel={t('engines.none_ready_title')} />
          )}
          <Button
            variant="ghost"
            size="icon-xs"
            aria-label={t('paneActions.edit')}
            title={t('paneActions.edit')}
            onClick={() => onEdit(voice)}
          >
            <Pencil />
          </Button>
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
