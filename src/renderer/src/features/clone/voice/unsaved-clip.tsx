/*
 * Offers the one clip that was set aside, to be taken up again or removed, and renders nothing
 * without one. A length that isn't known leaves the detail out; a known one shows one decimal, so
 * 7 seconds read as 7.0.
 */
import { AudioWaveform } from 'lucide-react';
import { SetAside } from '#page/components/voices/set-aside.tsx';
import { focusUploadZone } from '#page/components/voices/upload-zone.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { clearReference, takeUpClip, useClipAside } from '#page/lib/voices/reference-clip.ts';

/** The clip that gave way to a saved voice, to go on with. */
export function UnsavedClip() {
  const { t } = useTranslation();
  const clip = useClipAside();
  if (!clip) return null;
  const { file, durationSeconds } = clip;
  const remove = () => {
    // The clip is cleared first, then the focus moves to where another can be added.
    clearReference();
    focusUploadZone();
  };
  return (
    <SetAside
      icon={<AudioWaveform aria-hidden />}
      label={t('cloneFlow.resume_clip')}
      name={file.name}
      detail={
        durationSeconds === null ? undefined : t('clone.duration_seconds', { seconds: durationSeconds.toFixed(1) })
      }
      removeLabel={t('clone.clear')}
      onResume={() => takeUpClip(clip)}
      onRemove={remove}
    />
  );
}
