/*
 * Renders one row for each clip that was set aside, to be taken up again or removed. The clips
 * come from a shared store through useClipsAside, so removing one there is what takes its row
 * away.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { AudioWaveform } from 'lucide-react';
import { SetAside } from '#page/components/voices/set-aside.tsx';
import { focusUploadZone } from '#page/components/voices/upload-zone.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { announce } from '#page/lib/announce.ts';
import { formatMoment } from '#page/lib/format/relative-time.ts';
import { newVoiceName } from '#page/lib/voices/new-voice-draft.ts';
import { removeClipAside, takeUpClip, useClipsAside } from '#page/lib/voices/reference-clip.ts';
import { figure } from '#page/lib/format/figure.ts';

/** The clips that gave way to another voice, to go on with. */
export function UnsavedClips() {
  const { t, i18n } = useTranslation();
  return useClipsAside().map((clip) => {
    const { id, file, durationSeconds, recorded } = clip;
    // An unknown length becomes an empty text and not a zero, which would read as a real length.
    const length = durationSeconds === null ? '' : t('clone.duration_seconds', { seconds: figure(durationSeconds, 1) });
    // All recordings have the same name.
    const moment = recorded ? formatMoment(file.lastModified, i18n.language) : '';
    // An empty draft name falls back to that of the file. Only a recorded clip brings a question
    // before its removal.
    return (
      <SetAside
        key={id}
        icon={<AudioWaveform aria-hidden />}
        label={t('cloneFlow.resume_clip')}
        name={newVoiceName(id) || file.name}
        detail={joinFacts([length, moment])}
        removeLabel={t('clone.clear')}
        question={recorded ? t('clone.clear_recorded') : undefined}
        onResume={() => takeUpClip(clip)}
        onRemove={() => {
          // After the removal the row and its buttons go, so the result is announced and the focus
          // gets a new place.
          removeClipAside(clip);
          announce(t('clone.cleared'));
          focusUploadZone();
        }}
      />
    );
  });
}
