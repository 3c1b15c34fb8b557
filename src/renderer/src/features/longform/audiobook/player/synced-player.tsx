/*
 * Plays one finished audiobook and keeps the words of its script in step with the sound. The outer
 * component sets up the media player and hands its ref down, and the inner one sits inside that
 * player so that its hooks can read time, length and error. Script and chapters become a timeline,
 * in which the current time picks the word to mark. Seeking runs the other way: a click on a word
 * or a move of the slider goes to the player, whose new time then moves the mark.
 */
import { CircleAlert, Pause, Play } from 'lucide-react';
import { useCallback, useMemo, useRef } from 'react';
import { SeekSlider } from '#page/components/media/seek-slider.tsx';
import { audioSource } from '#page/components/media/source.ts';
import {
  audioLoaders,
  MediaProvider,
  pauseQuietly,
  playQuietly,
  StudioMediaPlayer,
  useMediaRemote,
  useMediaState,
  type Player,
  type PlayerRef,
} from '#page/components/media/studio-media-player.tsx';
import { usePlaybackRequests } from '#page/components/media/use-playback-requests.ts';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { formatClock } from '#page/lib/audio/format-clock.ts';
import type { RenderChapter } from '#page/lib/longform/draft.ts';
import { activeWordIndex, buildLyricsTimeline } from '#page/lib/longform/lyrics-timeline.ts';
import { Lyrics } from './lyrics.tsx';

const SOURCE = 'audiobook-output';
/** Players round a position down, to where the word before it is still heard. */
const HAIR_S = 0.001;

interface SyncedAudiobookPlayerProps {
  /**
   * Goes to the player through audioSource, but unchanged to usePlaybackRequests as the identity
   * of this book.
   */
  src: string;
  /** The manuscript as it was when the book was made. */
  script: string;
  chapters: readonly RenderChapter[];
}

/** Plays a finished book while its words light up. */
export function SyncedAudiobookPlayer({ src, ...text }: SyncedAudiobookPlayerProps) {
  const player = useRef<Player>(null);
  return (
    <StudioMediaPlayer
      sourceKey={SOURCE}
      src={audioSource(src)}
      viewType="audio"
      load="eager"
      playerRef={player}
      className="grid grid-cols-[minmax(0,1fr)] gap-4"
    >
      <MediaProvider loaders={audioLoaders} hidden />
      <SyncedContent src={src} player={player} {...text} />
    </StudioMediaPlayer>
  );
}

/**
 * Draws again at each change of the current time, so whatever costs more than a lookup has to stay
 * memoized here.
 */
function SyncedContent({ src, player, script, chapters }: SyncedAudiobookPlayerProps & { player: PlayerRef }) {
  const { t } = useTranslation();
  const time = useMediaState('currentTime');
  const length = useMediaState('duration');
  const error = useMediaState('error');
  // NaN, Infinity and 0 all become 0, which stands for "not known yet": the slider is disabled
  // then and no timeline is built from the length.
  const duration = Number.isFinite(length) && length > 0 ? length : 0;
  // A novel is read once, unless its chapters don't tell their lengths: the file does so only once it has loaded.
  const timed = useMemo(() => buildLyricsTimeline(script, { chapters }), [script, chapters]);
  // As long as the first timeline has words, this returns that very object, even when the duration
  // arrives later. Lyrics therefore keeps its passages instead of cutting the whole book anew.
  const timeline = useMemo(
    () => (timed.words.length > 0 || duration === 0 ? timed : buildLyricsTimeline(script, { chapters, duration })),
    [timed, script, chapters, duration],
  );

  // The ref is read at the call and not while drawing, as it is still null before the player has
  // mounted.
  const play = () => playQuietly(player.current);
  const pause = () => pauseQuietly(player.current);
  const leaveStretch = usePlaybackRequests({
    source: SOURCE,
    identity: src,
    playerRef: player,
    time,
    duration,
    play,
    pause,
  });
  const remote = useMediaRemote();
  // A word that starts at 12.5 s is sought at 12.501 s, so rounding down by less than a
  // millisecond can't land before it. The callback stays the same between ticks of the time
  // because the passages are memoized and would draw all their words again for a new one.
  const seek = useCallback((to: number) => remote.seek(to + HAIR_S), [remote]);
  const seekByHand = (to: number) => {
    leaveStretch();
    seek(to);
  };
  return (
    <>
      <div dir="ltr" className="flex items-center gap-3">
        <PlayButton onPlay={play} onPause={pause} />
        <SeekSlider time={time} length={duration} disabled={duration === 0 || error !== null} onSeek={seekByHand} />
        <span className="shrink-0 font-mono text-xs text-muted-foreground tabular-nums">
          {formatClock(time)} / {formatClock(duration)}
        </span>
      </div>
      {error && (
        <p role="alert" className="text-destructive-foreground">
          {t('player.unavailable')}
        </p>
      )}
      {timeline.words.length > 0 && (
        <Lyrics timeline={timeline} active={activeWordIndex(timeline.words, time)} onSeek={seek} />
      )}
    </>
  );
}

/**
 * Failure goes before waiting, and waiting before paused, when the icon is chosen. The label and
 * the click follow paused alone, so a spinner may stand on a button that still pauses.
 */
function PlayButton({ onPlay, onPause }: { onPlay: () => void; onPause: () => void }) {
  const { t } = useTranslation();
  const paused = useMediaState('paused');
  const waiting = useMediaState('waiting');
  const canPlay = useMediaState('canPlay');
  const failed = useMediaState('error') !== null;
  return (
    <Button
      variant="secondary"
      size="icon-lg"
      className="rounded-full"
      aria-label={paused ? t('player.play') : t('player.pause')}
      aria-busy={waiting}
      disabled={failed || !canPlay}
      onClick={paused ? onPlay : onPause}
    >
      {failed ? (
        <CircleAlert />
      ) : waiting ? (
        <Spinner />
      ) : paused ? (
        <Play className="solid" />
      ) : (
        <Pause className="solid" />
      )}
    </Button>
  );
}
