/*
 * Shows, below a line, either the wait for its sound or the player for it. The board's previews
 * hold one line being prepared and one that is ready, and each block compares them with its own
 * id.
 */
import { Square } from 'lucide-react';
import { WaveformPlayer } from '#page/components/media/waveform-player.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useStoryBoard } from '../story-board.ts';

/** The sound of a line that somebody asked to hear, and the wait for it. */
export function LinePreview({ id }: { id: string }) {
  const { t } = useTranslation();
  const { speaking, spoken, stop } = useStoryBoard().previews;
  // The wait is looked at first, so a line that is prepared again shows the spinner and not its
  // earlier sound.
  if (speaking === id)
    return (
      <div className="flex h-8 items-center gap-2">
        <output className="flex items-center gap-2 text-muted-foreground">
          <Spinner />
          {t('common.loading')}
        </output>
        <Button variant="ghost" size="sm" onClick={stop}>
          <Square aria-hidden />
          {t('common.stop')}
        </Button>
      </div>
    );
  if (spoken?.id !== id) return null;
  return (
    <WaveformPlayer
      src={spoken.url}
      source="story-line-preview"
      showWaveform={false}
      compact
      autoPlay
      height={32}
      className="max-w-80"
    />
  );
}
