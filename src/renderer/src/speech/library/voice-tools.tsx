/*
 * Draws the preview, edit and delete buttons of a saved voice, handing that voice to whichever
 * callback is pressed.
 */
import { Pencil, Trash2 } from 'lucide-react';
import { PreviewButton } from '#page/components/voices/preview-button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useTtsReadiness } from '#page/lib/engines/tts-readiness.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import { RowTool } from './library-row.tsx';

/** What can be done with a saved voice, wherever it is listed. */
export interface VoiceActions {
  voice: VoiceProfile;
  chosen: boolean;
  onChoose: (voice: VoiceProfile) => void;
  onEdit: (voice: VoiceProfile) => void;
  onDelete: (voice: VoiceProfile) => void;
}

/**
 * The preview stands only for a voice of kind `design` or one with a reference or locked audio
 * path; without these, edit and delete are left.
 */
export function VoiceTools({ voice, onEdit, onDelete }: VoiceActions) {
  const { t } = useTranslation();
  // Read here and handed down, with a label for the disabled state.
  const ttsBlocker = useTtsReadiness();
  return (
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
  );
}
