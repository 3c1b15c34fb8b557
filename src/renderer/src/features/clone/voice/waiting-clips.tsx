import { AudioWaveform } from 'lucide-react';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useClipsAside } from '#page/lib/voices/reference-clip.ts';
import { useIsGenerating } from '#page/speech/generation/generation-provider.tsx';

/** Leads to the unsaved clips, which would take the room of the words here. `onOpen` opens the place where they are. */
export function WaitingClips({ onOpen }: { onOpen: () => void }) {
  const { t } = useTranslation();
  const isGenerating = useIsGenerating();
  // A picked file that was to be used once is wanted no more.
  const waiting = useClipsAside().filter(({ recorded, once }) => recorded || !once);
  if (waiting.length === 0) return null;
  return (
    <div className="-mb-2 flex pt-4">
      <Button
        variant="ghost"
        size="sm"
        className="flush-start text-muted-foreground hover:text-foreground"
        disabled={isGenerating}
        onClick={onOpen}
      >
        <AudioWaveform aria-hidden />
        {t('cloneFlow.unsaved_clips', { count: waiting.length })}
      </Button>
    </div>
  );
}
