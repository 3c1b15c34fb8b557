import { CircleAlert, Pause, Play } from 'lucide-react';
import { memo, useEffect, useRef, useState } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { displayDuration } from '#page/lib/audio/display-duration.ts';
import { formatClock } from '#page/lib/audio/format-clock.ts';
import { cn } from '#page/lib/cn.ts';
import { useTheme } from '#page/lib/theme/theme.ts';
import { SeekSlider } from './seek-slider.tsx';
import { audioSource } from './source.ts';
import {
  audioElement,
  audioLoaders,
  MediaProvider,
  pauseQuietly,
  playQuietly,
  StudioMediaPlayer,
  useMediaState,
  type Player,
  type PlayerRef,
} from './studio-media-player.tsx';
import { usePlaybackRequests } from './use-playback-requests.ts';
import { createWaveform } from './waveform.ts';

/** Tells at once and from then on whether the element is paused. */
export function subscribeMediaPaused(media: HTMLMediaElement, onPaused: (paused: boolean) => void) {
  const tell = () => onPaused(media.paused);
  const events = ['play', 'playing', 'pause', 'ended', 'emptied'];
  tell();
  for (const event of events) media.addEventListener(event, tell);
  return () => {
    for (const event of events) media.removeEventListener(event, tell);
  };
}

interface WaveformControlsProps {
  src: string;
  source: string;
  playerRef: PlayerRef;
  media: HTMLMediaElement | null;
  showWaveform: boolean;
  height: number;
  compact: boolean;
  onDemand: boolean;
  durationHint?: number | undefined;
}

export function WaveformControls({
  src,
  source,
  playerRef,
  media,
  showWaveform,
  height,
  compact,
  onDemand,
  durationHint,
}: WaveformControlsProps) {
  const { t } = useTranslation();
  const { theme, paletteId } = useTheme();
  const kitPaused = useMediaState('paused');
  const canPlay = useMediaState('canPlay');
  const asked = useMediaState('canLoad');
  const resting = onDemand && !asked;
  const duration = useMediaState('duration');
  const time = useMediaState('currentTime');
  const error = useMediaState('error');
  const [elementPaused, setElementPaused] = useState(true);
  const [drawn, setDrawn] = useState<boolean>();
  const box = useRef<HTMLDivElement>(null);
  const waveform = useRef<ReturnType<typeof createWaveform>>(undefined);
  const awaited = resting || (showWaveform && drawn === undefined);
  const paused = media ? elementPaused : kitPaused;
  const length = displayDuration(duration, durationHint);

  const play = () => playQuietly(playerRef.current);
  const pause = () => pauseQuietly(playerRef.current);
  const leaveStretch = usePlaybackRequests({ source, identity: src, playerRef, time, duration, play, pause });

  useEffect(() => (media ? subscribeMediaPaused(media, setElementPaused) : undefined), [media]);

  useEffect(() => {
    const container = box.current;
    if (!showWaveform || !container || !media || resting) return;
    const view = createWaveform({ container, media, src, height, onSettled: setDrawn });
    waveform.current = view;
    return () => {
      setDrawn(undefined);
      waveform.current = undefined;
      view.destroy();
    };
  }, [media, src, height, showWaveform, error, resting]);

  useEffect(() => waveform.current?.recolor(), [theme, paletteId]);

  const toggle = () => {
    leaveStretch();
    if (paused) play();
    else pause();
  };
  const seek = (to: number) => {
    leaveStretch();
    if (playerRef.current) playerRef.current.currentTime = to;
  };

  return (
    <>
      <Button
        variant="secondary"
        size={compact ? 'icon-xs' : 'icon-sm'}
        className="rounded-full"
        disabled={error !== null || (!canPlay && !onDemand)}
        aria-busy={onDemand && asked && !canPlay && error === null}
        aria-label={paused ? t('player.play') : t('player.pause')}
        aria-pressed={!paused}
        onClick={toggle}
      >
        {onDemand && asked && !canPlay && !error ? (
          <Spinner />
        ) : paused ? (
          <Play className="solid" />
        ) : (
          <Pause className="solid" />
        )}
      </Button>
      {error ? (
        <output className="flex min-w-0 flex-1 items-center gap-1.5 text-xs text-destructive-foreground">
          <CircleAlert className="size-3.5 shrink-0" aria-hidden />
          <span className="truncate">{t('player.missing')}</span>
        </output>
      ) : (
        <div className="relative flex min-w-0 flex-1 items-center" style={{ height }}>
          <div ref={box} className="pointer-events-none absolute inset-0" aria-hidden />
          {awaited && <span className="absolute h-0.5 w-full rounded-full bg-(--input)" />}
          {!resting && (
            <SeekSlider
              time={time}
              length={length}
              disabled={displayDuration(duration) === 0}
              onSeek={seek}
              className={cn(
                'relative',
                (awaited || drawn) && 'h-full opacity-0 focus-visible:opacity-100 disabled:opacity-0',
              )}
            />
          )}
        </div>
      )}
      <span className="shrink-0 font-mono text-xs whitespace-pre text-muted-foreground tabular-nums">
        {formatClock(time)} / {formatClock(length)}
      </span>
    </>
  );
}

interface WaveformPlayerProps {
  src: string;
  source?: string;
  loop?: boolean;
  autoPlay?: boolean;
  showWaveform?: boolean;
  /** Of the wave, in pixels. */
  height?: number;
  compact?: boolean;
  /** Loads nothing before the first play: for lists of sounds. */
  onDemand?: boolean;
  /** The length to show until the media knows its own. */
  durationHint?: number | undefined;
  onEnded?: () => void;
  onCanPlay?: () => void;
  playerRef?: PlayerRef;
  className?: string;
}

/** The strip that plays sound everywhere: button, wave, time. */
export const WaveformPlayer = memo(function WaveformPlayer({
  src,
  source = 'output',
  loop = false,
  autoPlay = false,
  showWaveform = true,
  height = 44,
  compact = false,
  onDemand = false,
  durationHint,
  onEnded,
  onCanPlay,
  playerRef,
  className,
}: WaveformPlayerProps) {
  const ownRef = useRef<Player>(null);
  const player = playerRef ?? ownRef;
  const [media, setMedia] = useState<HTMLMediaElement | null>(null);

  return (
    <StudioMediaPlayer
      // Sound runs from left to right in every language.
      dir="ltr"
      className={cn('flex w-full min-w-0 items-center', compact ? 'gap-2' : 'gap-3', className)}
      sourceKey={source}
      src={audioSource(src)}
      viewType="audio"
      load={onDemand ? 'play' : 'eager'}
      loop={loop}
      autoPlay={autoPlay}
      playerRef={player}
      onEnded={() => onEnded?.()}
      onCanPlay={() => onCanPlay?.()}
      onProviderChange={(provider) => setMedia(audioElement(provider))}
    >
      <MediaProvider loaders={audioLoaders} hidden />
      <WaveformControls
        src={src}
        source={source}
        playerRef={player}
        media={media}
        showWaveform={showWaveform}
        height={height}
        compact={compact}
        onDemand={onDemand}
        durationHint={durationHint}
      />
    </StudioMediaPlayer>
  );
});
