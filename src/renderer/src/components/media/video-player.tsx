/*
 * Draws a film with controls of its own on top of the shared media player. VideoPlayer holds the
 * chosen speed and the count of retries, and hands both down to the player and its controls.
 * VideoControls reads the playback state from the player around it and sends its orders back
 * through the kit's remote or the player ref, while requests from elsewhere on the page reach it
 * through usePlaybackRequests under the source name. After a media error the play button asks
 * VideoPlayer for another attempt, which replaces the whole player, controls included, with one
 * that starts by itself.
 */
import { isolate } from '#page/lib/format/isolate.ts';
import {
  CircleAlert,
  Maximize,
  Minimize,
  Pause,
  Play,
  RotateCcw,
  RotateCw,
  Volume2,
  VolumeX,
  type LucideIcon,
} from 'lucide-react';
import { memo, useEffect, useRef, useState, type ComponentProps } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { displayDuration } from '#page/lib/audio/display-duration.ts';
import { formatClock } from '#page/lib/audio/format-clock.ts';
import { cn } from '#page/lib/cn.ts';
import { formatLength } from '#page/lib/format/seconds.ts';
import { RangeInput } from './range-input.tsx';
import { SeekSlider } from './seek-slider.tsx';
import {
  MediaProvider,
  Poster,
  StudioMediaPlayer,
  useMediaRemote,
  useMediaState,
  videoLoaders,
  type Player,
  type PlayerRef,
  type PlayerSource,
} from './studio-media-player.tsx';
import { usePlaybackRequests } from './use-playback-requests.ts';

/**
 * The speed button walks through these in order and starts over after the last. VideoPlayer begins
 * at 1, so the first press gives 1.25.
 */
const SPEEDS = [0.75, 1, 1.25, 1.5, 2];
/**
 * Seconds. The jump buttons take both their distance and their label from it.
 */
const JUMP = 10;

/**
 * The class name is taken out to be merged with the tool's own look. The other props come last and
 * replace the defaults, which is how the speed button gets its "sm" size.
 */
function Tool({ className, ...props }: ComponentProps<typeof Button>) {
  return (
    <Button
      variant="ghost"
      size="icon-sm"
      className={cn('text-white hover:bg-white/15 active:bg-white/20 aria-pressed:bg-transparent', className)}
      {...props}
    />
  );
}

interface VideoControlsProps {
  playerRef: PlayerRef;
  source: string;
  /**
   * What a refusal is remembered by, and what makes the playback clock start afresh when it
   * changes.
   */
  sourceIdentity: string;
  compact: boolean;
  /**
   * Owned by VideoPlayer, so that it outlives the controls when a retry replaces them.
   */
  speed: number;
  onSpeed: (speed: number) => void;
  /** Asks for the media anew: a player whose media has failed doesn't play again. */
  onRetry: () => void;
}

/**
 * Has to stand inside a StudioMediaPlayer: the state hooks below are given no player and read the
 * one around them.
 */
export function VideoControls({
  playerRef,
  source,
  sourceIdentity,
  compact,
  speed,
  onSpeed,
  onRetry,
}: VideoControlsProps) {
  const { t } = useTranslation();
  const remote = useMediaRemote(playerRef);
  const paused = useMediaState('paused');
  const time = useMediaState('currentTime');
  const duration = useMediaState('duration');
  const muted = useMediaState('muted');
  const volume = useMediaState('volume');
  const fullscreen = useMediaState('fullscreen');
  const canFullscreen = useMediaState('canFullscreen');
  const canPlay = useMediaState('canPlay');
  const stalled = useMediaState('waiting');
  // Once a slow beginning is there, the kit goes on waiting for as long as nothing plays.
  const waiting = stalled && !(paused && canPlay);
  const error = useMediaState('error');
  // The source whose last request was refused: another source starts without the notice.
  const [refused, setRefused] = useState<string>();
  // For display and for the slider, which is disabled while this is 0. The playback requests get
  // the duration as the kit reports it.
  const length = displayDuration(duration);

  // Remembers the identity instead of a plain flag: the notice shows while it equals the current
  // one, so it goes by itself when the source changes.
  const refuse = () => setRefused(sourceIdentity);
  const leaveStretch = usePlaybackRequests({
    source,
    identity: sourceIdentity,
    playerRef,
    time,
    duration,
    play: () => remote.play(),
    // Without a player the whole chain, catch included, is skipped.
    pause: () => void playerRef.current?.pause().catch(refuse),
  });

  // Turns the player's own events into the notice. It runs again for each new identity, so that a
  // failure is booked on the source that is current then. The player is kept in a constant because
  // the ref may hold another one, or none, by the time of the cleanup.
  useEffect(() => {
    const player = playerRef.current;
    if (!player) return;
    const onFail = () => setRefused(sourceIdentity);
    const onPlaying = () => setRefused(undefined);
    player.addEventListener('play-fail', onFail);
    player.addEventListener('playing', onPlaying);
    return () => {
      player.removeEventListener('play-fail', onFail);
      player.removeEventListener('playing', onPlaying);
    };
  }, [playerRef, sourceIdentity]);

  const change = (apply: (player: Player) => void) => {
    if (playerRef.current) apply(playerRef.current);
  };
  // The requested stretch is dropped before the jump. If one ends at 12 and the user moves to 30,
  // the position would count as past its end and the film would be paused at once.
  const seek = (to: number) => {
    leaveStretch();
    change((player) => (player.currentTime = to));
  };
  // The error is looked at before the paused state, since failed media needs a new player and not
  // another play order. Leaving the stretch lets the film run on past the end that a request had
  // set.
  const toggle = () => {
    setRefused(undefined);
    leaveStretch();
    if (error) onRetry();
    else if (paused) remote.play();
    else remote.pause();
  };
  // From 2, at index 4, the next index is 5 % 5 = 0, which gives 0.75. A speed that isn't in the
  // list has index -1 and leads to 0.75 too.
  const nextSpeed = () => onSpeed(SPEEDS[(SPEEDS.indexOf(speed) + 1) % SPEEDS.length] ?? 1);
  // A refused change of screen raises the same notice as a refused play.
  const toggleFullscreen = () => {
    const player = playerRef.current;
    (fullscreen ? player?.exitFullscreen() : player?.enterFullscreen())?.catch(refuse);
  };
  const jumpLength = formatLength(JUMP, { decimals: 0, tight: true });
  // A plain function that returns a button, not a component. The callers keep the target in range:
  // at 4 seconds the way back ends at 0, and at 90 of 95 the way forward ends at 95. While the
  // length is 0 there is no upper bound, so 90 leads to 100.
  const jump = (Icon: LucideIcon, by: string, to: number) => {
    const label = t('common.named', { action: t('player.seek'), name: by });
    return (
      <Tool aria-label={label} title={label} onClick={() => seek(to)}>
        <Icon />
      </Tool>
    );
  };
  const playLabel = paused ? t('player.play') : t('player.pause');
  const muteLabel = muted ? t('player.unmute') : t('player.mute');
  const screenLabel = fullscreen ? t('player.exit_fullscreen') : t('player.fullscreen');

  // The bar has the "on-pointing" class just while the film runs without waiting. The notice
  // serves both a media error and a refusal of the current source.
  return (
    <div
      className={cn(
        'absolute inset-x-0 bottom-0 flex flex-col gap-1 bg-linear-to-t from-black/80 to-transparent px-3 pt-8 pb-2',
        'transition-opacity duration-200 [--rest:rgb(255_255_255/0.22)]',
        !paused && !waiting && 'on-pointing',
      )}
    >
      {(error || refused === sourceIdentity) && (
        <p role="alert" className="flex items-center gap-1.5 text-xs">
          <CircleAlert className="size-3.5 text-destructive" aria-hidden />
          {t('player.unavailable')}
        </p>
      )}
      <SeekSlider time={time} length={length} disabled={length === 0} onSeek={seek} />
      <div className="-mx-1.5 flex items-center gap-0.5">
        <Tool aria-label={playLabel} title={playLabel} aria-busy={waiting} onClick={toggle}>
          {waiting ? <Spinner /> : paused ? <Play className="solid" /> : <Pause className="solid" />}
        </Tool>
        {!compact && jump(RotateCcw, `-${jumpLength}`, Math.max(0, time - JUMP))}
        {!compact && jump(RotateCw, `+${jumpLength}`, length > 0 ? Math.min(length, time + JUMP) : time + JUMP)}
        <Tool
          aria-label={muteLabel}
          title={muteLabel}
          aria-pressed={muted}
          onClick={() => change((player) => (player.muted = !muted))}
        >
          {muted ? <VolumeX /> : <Volume2 />}
        </Tool>
        {!compact && (
          <RangeInput
            className="w-16 @max-md/video:hidden"
            max={1}
            step={0.05}
            value={muted ? 0 : volume}
            aria-label={t('player.volume')}
            onChange={(event) => {
              const next = event.currentTarget.valueAsNumber;
              change((player) => {
                // The slider stands at 0 while muted. If the sound stayed off, it would fall back
                // there however far it was moved.
                player.muted = false;
                player.volume = next;
              });
            }}
          />
        )}
        <span className="min-w-0 overflow-hidden px-1.5 font-mono text-xs text-ellipsis whitespace-pre tabular-nums">
          {formatClock(time)} / {formatClock(length)}
        </span>
        <span className="grow" />
        {!compact && (
          <Tool
            size="sm"
            className="tabular-nums"
            aria-label={t('common.named', { action: t('clone.speed'), name: `${speed}×` })}
            onClick={nextSpeed}
          >
            {isolate(`${speed}×`)}
          </Tool>
        )}
        {!compact && (
          <Tool aria-label={screenLabel} title={screenLabel} disabled={!canFullscreen} onClick={toggleFullscreen}>
            {fullscreen ? <Minimize /> : <Maximize />}
          </Tool>
        )}
      </div>
    </div>
  );
}

/** Names what is played, so that a new list of the same sources isn't taken for another video. */
function identityOf(src: VideoPlayerProps['src']) {
  // A single source goes by its address alone: the string "a.mp4" and an object with that address
  // and a type are the same video. A list goes by its content, so other types or another order
  // make it a different one.
  if (typeof src === 'string') return src;
  return 'src' in src ? src.src : JSON.stringify(src);
}

/**
 * What VideoPlayer doesn't pick out, such as the poster, the group and the callbacks, is spread
 * over the player's props last and wins over those set before it.
 */
interface VideoPlayerProps {
  src: PlayerSource | readonly PlayerSource[];
  /**
   * The name under which the film reports its position and receives requests.
   */
  source?: string;
  playbackGroup?: string | undefined;
  /**
   * Holds for the first attempt; a retry loads eagerly.
   */
  load?: 'play' | 'visible' | 'eager';
  poster?: string | undefined;
  playerRef?: PlayerRef;
  onPlay?: () => void;
  onPause?: () => void;
  onSeeked?: (time: number) => void;
  onCanPlay?: () => void;
  controls?: 'full' | 'compact';
}

/** Shown before the film first plays, once it is there: without its file a browser draws a broken picture. */
function Still() {
  const { t } = useTranslation();
  // The picture needs both this and the kit's own visible mark to show. A later poster that fails
  // to load hides it again.
  const [isThere, setThere] = useState(false);
  return (
    <Poster
      alt={t('player.still')}
      className={cn('absolute inset-0 hidden size-full object-contain', isThere && 'data-visible:block')}
      onLoad={() => setThere(true)}
      onError={() => setThere(false)}
    />
  );
}

/** The one player for pictures with sound. */
export const VideoPlayer = memo(function VideoPlayer({
  src,
  source = 'video',
  load = 'play',
  playerRef,
  controls = 'full',
  ...props
}: VideoPlayerProps) {
  const ownRef = useRef<Player>(null);
  const player = playerRef ?? ownRef;
  // A string that is compared by value, so a parent may pass a new but equal list at each render
  // without starting anything anew.
  const identity = identityOf(src);
  // The count is stored with the identity it belongs to, so it needs no reset when the source
  // changes.
  const [retries, setRetries] = useState({ identity, count: 0 });
  // The kit sets each new film to the speed it's given here; a speed set on the film alone would be lost.
  const [speed, setSpeed] = useState(1);
  // After two retries of "a.mp4" this is 2; with "b.mp4" in its place it is 0, and the new film
  // waits for a press as usual. It is also the player's key, so each change of it builds a new
  // player. The speed is kept above that key and survives.
  const attempt = retries.identity === identity ? retries.count : 0;

  return (
    <StudioMediaPlayer
      key={attempt}
      autoPlay={attempt > 0}
      // Sound runs from left to right in every language.
      dir="ltr"
      className="pointable @container/video relative flex w-full flex-col justify-center overflow-hidden rounded-lg bg-black text-white data-fullscreen:rounded-none"
      sourceKey={source}
      src={src}
      viewType="video"
      load={attempt > 0 ? 'eager' : load}
      playerRef={player}
      playbackRate={speed}
      {...props}
    >
      <MediaProvider
        loaders={videoLoaders}
        className="relative aspect-video max-h-full w-full [&>iframe]:size-full [&>video]:size-full"
      >
        <Still />
      </MediaProvider>
      <VideoControls
        playerRef={player}
        source={source}
        sourceIdentity={identity}
        compact={controls === 'compact'}
        speed={speed}
        onSpeed={setSpeed}
        onRetry={() => setRetries({ identity, count: attempt + 1 })}
      />
    </StudioMediaPlayer>
  );
});
