import { Pencil } from 'lucide-react';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { showVoiceSample } from '../takes/take-memory.ts';

/** Asks the transcript field, wherever it shows, to open and take the focus. */
export const FOCUS_TRANSCRIPT_EVENT = 'ondrelle:focus-clone-transcript';

/** The way out when a clip has no transcript and nothing can write one. */
export function AddTranscriptButton() {
  const { t } = useTranslation();
  const show = () => {
    // The field may not be there yet: it stands with the voice's sample.
    showVoiceSample();
    requestAnimationFrame(() => window.dispatchEvent(new Event(FOCUS_TRANSCRIPT_EVENT)));
  };
  return (
    <Button variant="outline" size="sm" onClick={show}>
      <Pencil aria-hidden />
      {t('failureAction.add_transcript')}
    </Button>
  );
}
