/*
 * A round play or pause button for one list item. It holds no state of its own: the shared
 * playback source tells whether this clip is sounding, and a press either stops the active
 * playback or hands the clip to the dock.
 */
import { Pause, Play } from 'lucide-react';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { stopActivePlayback, usePlaybackSource } from '#page/lib/audio/playback-owner.ts';
import { cn } from '#page/lib/cn.ts';
import { isClipPlaying, playInDock, type DockClip } from '#page/lib/takes/now-playing.ts';

/** Sends an item of any list to the player at the window's foot, which goes on while the page changes. */
export function PlayInDockButton({ className, ...clip }: DockClip & { className?: string }) {
  const { t } = useTranslation();
  // Derived from the shared source, so the icon also changes when the clip is stopped elsewhere,
  // such as in the dock itself. While this is true, the active playback is this clip's, which is
  // why the press may stop it without naming it.
  const playing = isClipPlaying(usePlaybackSource(), clip.source);
  const label = playing ? t('player.pause') : t('player.play');
  return (
    <Button
      variant="ghost"
      size="icon-xs"
      className={cn('rounded-full', playing && 'bg-(--pressed) text-primary-ink', className)}
      aria-label={label}
      title={label}
      onClick={() => (playing ? stopActivePlayback() : playInDock(clip))}
    >
      {playing ? <Pause className="solid" /> : <Play className="solid" />}
    </Button>
  );
}
