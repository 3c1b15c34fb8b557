/*
 * Draws the bar that plays the clip held in the shared now-playing state, and nothing while there
 * is none. The waveform player is loaded only when a clip is there, and starts by itself. It is
 * keyed by the clip's nonce, so a new nonce mounts a fresh player and also clears an earlier load
 * failure, even if the address is the same.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { AudioLines, X } from 'lucide-react';
import { LazyBoundary } from '#page/components/lazy-boundary.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { stopActivePlayback } from '#page/lib/audio/playback-owner.ts';
import { clipTitle } from '#page/lib/format/titles.ts';
import { retryableLazy } from '#page/lib/retryable-lazy.tsx';
import { closeDock, dockSource, playbackKindLabelKey, useNowPlaying } from '#page/lib/takes/now-playing.ts';

const WAVE_HEIGHT = 32;
/**
 * Limits the visible title only; the tooltip carries it in full, together with the kind.
 */
const TITLE_CHARS = 32;

/**
 * The module exports the player by name, so it is wrapped as the default export that lazy loading
 * expects. The placeholder has the player's height, which keeps the row from jumping when it
 * arrives.
 */
const WaveformPlayer = retryableLazy(
  async () => ({ default: (await import('./waveform-player.tsx')).WaveformPlayer }),
  <div className="flex-1" style={{ height: WAVE_HEIGHT }} />,
);

/** The player at the window's foot: what was opened from a list plays on while the user moves between pages. */
export function NowPlayingDock() {
  const { t } = useTranslation();
  const clip = useNowPlaying();
  if (!clip) return null;

  const kind = t(playbackKindLabelKey(clip.kind));
  // Stops the sound first and then empties the dock, which unmounts the player.
  const close = () => {
    stopActivePlayback();
    closeDock();
  };
  return (
    <section
      data-slot="now-playing-dock"
      aria-label={t('player.now_playing')}
      className="flex h-13 shrink-0 items-center gap-3 border-t bg-sidebar px-4 text-sidebar-foreground"
    >
      <AudioLines aria-hidden className="shrink-0 text-icon-muted" />
      <div className="w-40 min-w-0 shrink-0" title={joinFacts([clip.title, kind])}>
        <div dir="auto" className="truncate text-page-start font-medium">
          {clipTitle(clip.title, TITLE_CHARS)}
        </div>
        <div className="truncate text-xs text-muted-foreground">{kind}</div>
      </div>
      <LazyBoundary
        key={clip.nonce}
        fallback={<output className="flex-1 text-xs text-muted-foreground">{t('player.unavailable')}</output>}
      >
        <WaveformPlayer
          src={clip.src}
          source={dockSource(clip.source)}
          durationHint={clip.duration ?? undefined}
          height={WAVE_HEIGHT}
          autoPlay
          compact
        />
      </LazyBoundary>
      <IconTool label={t('common.close')} className="-me-(--pad)" onClick={close}>
        <X />
      </IconTool>
    </section>
  );
}
