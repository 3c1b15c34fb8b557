/*
 * Offers to go on with a recording that was kept under UNSAVED_CLIP, or to discard it. Its length
 * in seconds decides whether there is anything to offer: at 0 nothing is rendered.
 */
import { AudioWaveform } from 'lucide-react';
import { SetAside } from '#page/components/voices/set-aside.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import {
  forgetUnfinished,
  requestUnfinished,
  UNSAVED_CLIP,
  useUnfinishedSeconds,
} from '#page/lib/recording/kept-sound.ts';
import { useIsGenerating } from '#page/speech/generation/generation-provider.tsx';
import { focusScript } from '../script/script-panel.tsx';

/** A recording for a new voice that was left before it became one. `onResume` opens the place where it goes on. */
export function UnfinishedRecording({ onResume }: { onResume: () => void }) {
  const { t } = useTranslation();
  const seconds = useUnfinishedSeconds(UNSAVED_CLIP);
  const isGenerating = useIsGenerating();
  if (seconds === 0) return null;
  return (
    <div className="pt-5">
      <SetAside
        icon={<AudioWaveform aria-hidden />}
        label={t('recording.resume')}
        name={t('clone.duration_seconds', { seconds })}
        removeLabel={t('recording.discard')}
        question={t('recording.discard_confirm')}
        disabled={isGenerating}
        onResume={() => {
          // The request is made first, so that it is already there when the parent opens the place
          // that goes on with it.
          requestUnfinished(UNSAVED_CLIP);
          onResume();
        }}
        onRemove={() => {
          // The row goes once nothing is kept, and its buttons with it, so the focus is sent to
          // the script.
          forgetUnfinished(UNSAVED_CLIP);
          focusScript();
        }}
      />
    </div>
  );
}
