/*
 * Plays a sound in a strip with a button, a wave and a clock. WaveformPlayer either mounts the
 * real player at once or, on demand, shows a resting strip of the same shape until its button is
 * pressed. LoadedPlayer catches the audio element when the kit's provider arrives and passes it to
 * WaveformControls, which draws the wave from it and follows its paused state. A transparent
 * slider lies over the wave and does the seeking; it becomes visible when there is no wave to
 * show.
 */
import { CircleAlert, Pause, Play } from 'lucide-react';
import { memo, useEffect, useRef, useState } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { displayDuration } from '#page/lib/audio/display-duration.ts';
import { formatClock } from '#page/lib/audio/format-clock.ts';
import { cn } from '#page/lib/cn.ts';
import { useFocusOnSuccessor } from '#page/lib/hooks/use-focus-on-successor.ts';
import { useStatePer } from '#page/lib/hooks/use-state-per.ts';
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
  // Reads the property instead of concluding from the event's name, so the order in which events
  // come doesn't matter.
  const tell = () => onPaused(media.paused);
  // Loading another source sets an element back to paused without a "pause" event; "emptied"
  // covers that case.
  const events = ['play', 'playing', 'pause', 'ended', 'emptied'];
  // The element may be playing already, and then no event would come to say so.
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
  /**
   * Null until the audio provider is there.
   */
  media: HTMLMediaElement | null;
  showWaveform: boolean;
  height: number;
  compact: boolean;
  /** Somebody has just asked to hear it: its button stays, and shows that it comes. */
  awaited: boolean;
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
  awaited,
  durationHint,
}: WaveformControlsProps) {
  const { t } = useTranslation();
  const { theme, paletteId } = useTheme();
  const kitPaused = useMediaState('paused');
  const canPlay = useMediaState('canPlay');
  const duration = useMediaState('duration');
  const time = useMediaState('currentTime');
  const error = useMediaState('error');
  // Starts as paused and is corrected as soon as the subscription below begins.
  const [elementPaused, setElementPaused] = useState(true);
  // Undefined until the wave has settled, then true if it was drawn and false if it couldn't be.
  const [drawn, setDrawn] = useState<boolean>();
  const box = useRef<HTMLDivElement>(null);
  const waveform = useRef<ReturnType<typeof createWaveform>>(undefined);
  // While this holds, the resting line stands in for the wave. Once drawing has failed, line and
  // wave are both absent and the slider itself shows.
  const undrawn = showWaveform && drawn === undefined;
  // The element's own word counts where there is one; the kit's state fills in before that.
  const paused = media ? elementPaused : kitPaused;
  // The hint counts for what is shown. The slider is disabled by the media's own duration without
  // the hint, so nobody can seek in a sound that hasn't reported its length.
  const length = displayDuration(duration, durationHint);

  const play = () => playQuietly(playerRef.current);
  const pause = () => pauseQuietly(playerRef.current);
  const leaveStretch = usePlaybackRequests({ source, identity: src, playerRef, time, duration, play, pause });

  useEffect(() => (media ? subscribeMediaPaused(media, setElementPaused) : undefined), [media]);

  // The error is among the dependencies because the box isn't rendered while there is one: when it
  // clears, a new box stands there and needs a new wave. The ref is empty during an error, so
  // nothing is drawn then.
  useEffect(() => {
    const container = box.current;
    if (!showWaveform || !container || !media) return;
    const view = createWaveform({ container, media, src, height, onSettled: setDrawn });
    waveform.current = view;
    return () => {
      // Back to undecided, so that the next clip begins with the resting line and not with the
      // last one's result.
      setDrawn(undefined);
      waveform.current = undefined;
      view.destroy();
    };
  }, [media, src, height, showWaveform, error]);

  // Before the wave is drawn this does nothing, and needn't: the colours are read at the moment of
  // drawing.
  useEffect(() => waveform.current?.recolor(), [theme, paletteId]);

  // Pressing the button ends a requested stretch. Paused at 5 in a stretch that ends at 8, the
  // sound plays on past 8 after the next press.
  const toggle = () => {
    leaveStretch();
    if (paused) play();
    else pause();
  };
  const seek = (to: number) => {
    leaveStretch();
    if (playerRef.current) playerRef.current.currentTime = to;
  };

  // Before the sound can play, the button is disabled, unless it is awaited: then it shows the
  // spinner and can still be pressed. An error disables it in both cases. The wave's box takes no
  // pointer events, and the slider over it is transparent but works, and appears when the keyboard
  // focuses it.
  return (
    <>
      <PlayButton
        compact={compact}
        paused={paused}
        loading={awaited && !canPlay && error === null}
        disabled={error !== null || (!canPlay && !awaited)}
        onClick={toggle}
      />
      {error ? (
        <output className="flex min-w-0 flex-1 items-center gap-1.5 text-xs text-destructive-foreground">
          <CircleAlert className="size-3.5 shrink-0" aria-hidden />
          <span className="truncate">{t('player.missing')}</span>
        </output>
      ) : (
        <div className="relative flex min-w-0 flex-1 items-center" style={{ height }}>
          <div ref={box} className="pointer-events-none absolute inset-0" aria-hidden />
          {undrawn && <span className={RESTING_LINE} />}
          <SeekSlider
            time={time}
            length={length}
            disabled={displayDuration(duration) === 0}
            onSeek={seek}
            className={cn(
              'relative',
              (undrawn || drawn) && 'h-full opacity-0 focus-visible:opacity-100 disabled:opacity-0',
            )}
          />
        </div>
      )}
      <Clock time={time} length={length} />
    </>
  );
}

interface PlayButtonProps {
  compact: boolean;
  paused?: boolean;
  loading?: boolean;
  disabled?: boolean;
  onClick: () => void;
}

/**
 * The defaults describe the resting strip, which passes just the size and the click. While
 * loading, the spinner replaces the icon, but the label still follows the paused state.
 */
function PlayButton({ compact, paused = true, loading = false, disabled = false, onClick }: PlayButtonProps) {
  const { t } = useTranslation();
  return (
    <Button
      variant="secondary"
      size={compact ? 'icon-xs' : 'icon-sm'}
      className="rounded-full"
      disabled={disabled}
      aria-busy={loading}
      aria-label={paused ? t('player.play') : t('player.pause')}
      onClick={onClick}
    >
      {loading ? <Spinner /> : paused ? <Play className="solid" /> : <Pause className="solid" />}
    </Button>
  );
}

/**
 * Shared by the resting strip and the wave that isn't drawn yet, so the line stays the same when
 * one gives way to the other.
 */
const RESTING_LINE = 'absolute h-0.5 w-full rounded-full bg-(--input)';

const Clock = ({ time, length }: { time: number; length: number }) => (
  <span className="shrink-0 font-mono text-xs whitespace-pre text-muted-foreground tabular-nums">
    {formatClock(time)} / {formatClock(length)}
  </span>
);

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
  /**
   * With onDemand it gets no player before the first press.
   */
  playerRef?: PlayerRef;
  className?: string;
}

/**
 * One layout for the resting and the loaded strip, so that nothing shifts when they are exchanged.
 */
const stripOf = (compact: boolean, className: string | undefined) =>
  cn('flex w-full min-w-0 items-center', compact ? 'gap-2' : 'gap-3', className);

/** The strip that plays sound everywhere: button, wave, time. */
export const WaveformPlayer = memo(function WaveformPlayer({ onDemand = false, ...props }: WaveformPlayerProps) {
  // The props are passed on as they came, so LoadedPlayer sets its own defaults for height and
  // compact. They must equal these, or the strip would change its size at the first press.
  const { src, height = 44, compact = false, durationHint, className } = props;
  const [asked, setAsked] = useStatePer(src, false);
  // The pressed button disappears with the resting strip and another takes its place. The hook's
  // props go on the wrapper, which stays through the exchange.
  const strip = useFocusOnSuccessor(asked);
  // Comes after the hooks, since React needs them called in the same order at each render.
  if (!onDemand) return <LoadedPlayer {...props} />;
  return (
    <div className="contents" {...strip}>
      {asked ? (
        <LoadedPlayer {...props} awaited />
      ) : (
        <div dir="ltr" className={stripOf(compact, className)}>
          <PlayButton compact={compact} onClick={() => setAsked(true)} />
          <div className="relative flex min-w-0 flex-1 items-center" style={{ height }}>
            <span className={RESTING_LINE} />
          </div>
          <Clock time={0} length={displayDuration(0, durationHint)} />
        </div>
      )}
    </div>
  );
});

/**
 * When awaited, the press that mounted it was already the order to play, so it starts by itself.
 * StudioMediaPlayer sees to it that a sound once heard doesn't start again when the player is
 * rebuilt.
 */
function LoadedPlayer({
  src,
  source = 'output',
  loop = false,
  autoPlay = false,
  showWaveform = true,
  height = 44,
  compact = false,
  awaited = false,
  durationHint,
  onEnded,
  onCanPlay,
  playerRef,
  className,
}: Omit<WaveformPlayerProps, 'onDemand'> & { awaited?: boolean }) {
  const ownRef = useRef<Player>(null);
  const player = playerRef ?? ownRef;
  // State and not a ref: the controls must render again when the element arrives, to subscribe to
  // it and draw its wave.
  const [media, setMedia] = useState<HTMLMediaElement | null>(null);

  return (
    <StudioMediaPlayer
      // Sound runs from left to right in every language.
      dir="ltr"
      className={stripOf(compact, className)}
      sourceKey={source}
      src={audioSource(src)}
      viewType="audio"
      load="eager"
      loop={loop}
      autoPlay={autoPlay || awaited}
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
        awaited={awaited}
        durationHint={durationHint}
      />
    </StudioMediaPlayer>
  );
}
