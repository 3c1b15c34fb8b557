import {
  AudioProviderLoader,
  isAudioProvider,
  isDASHProvider,
  isHLSProvider,
  isVideoProvider,
  isYouTubeProvider,
  MediaPlayer,
  MediaProvider as KitMediaProvider,
  Poster,
  useMediaRemote,
  useMediaState,
  VideoProviderLoader,
  YouTubeProviderLoader,
  type MediaPlayerInstance,
  type MediaPlayerProps,
  type MediaProviderProps,
  type MediaSrc,
} from '@vidstack/react';
import { useEffect, useLayoutEffect, useRef, useState, type RefObject } from 'react';
import { useAecEnabled } from '#page/lib/audio/echo-cancellation.ts';
import { Playback } from './playback.ts';

export { Poster, useMediaRemote, useMediaState };
export type Player = MediaPlayerInstance;
export type PlayerRef = RefObject<Player | null>;

/** Takes what the kit can't place by its address: the backend's audio has no file extension. */
class StudioAudioLoader extends AudioProviderLoader {
  override canPlay() {
    return true;
  }
}

class StudioVideoLoader extends VideoProviderLoader {
  override canPlay(src: Parameters<VideoProviderLoader['canPlay']>[0]) {
    const type: unknown = src.type;
    return super.canPlay(src) || (typeof type === 'string' && type.startsWith('video/'));
  }
}

// As soon as a film shows, the kit would greet those who advertise beside it.
YouTubeProviderLoader.prototype.preconnect = () => {};

export const audioLoaders = [StudioAudioLoader];
export const videoLoaders = [StudioVideoLoader];

export function MediaProvider(props: MediaProviderProps) {
  return <KitMediaProvider {...props} />;
}

/** The element of the kit's audio provider; other providers have none to draw or to follow. */
export function audioElement(provider: unknown): HTMLMediaElement | null {
  return isAudioProvider(provider) ? provider.media : null;
}

/** A source as this application makes them; the kit's own type lists fewer formats than the browser plays. */
export type PlayerSource = string | { src: string; type: string };

/** By itself the kit makes each player a landmark with an English name and a tab stop of its own. */
const PLAIN_GROUP = { role: 'group', ariaLabel: ' ', tabIndex: -1 } as const;

interface StudioMediaPlayerProps extends Omit<MediaPlayerProps, 'src' | 'ref'> {
  src: PlayerSource | readonly PlayerSource[];
  /** Names the playback: its clock, its claim and what the dock shows go by it. */
  sourceKey: string;
  /** Players of one group may play together. */
  playbackGroup?: string | undefined;
  playerRef: PlayerRef;
}

/** Refusals are no news here: the player's state tells what came of it. */
export function playQuietly(player: Player | null) {
  player?.play().catch(() => {});
}

export function pauseQuietly(player: Player | null) {
  player?.pause().catch(() => {});
}

/** The kit fails on a library that arrives after its player has gone: such a one never arrives. */
async function whileShown<Library>(playerRef: PlayerRef, loading: Promise<Library>) {
  const library = await loading;
  return playerRef.current ? library : new Promise<never>(() => {});
}

/**
 * Every player of the page: one plays at a time, and the echo canceller hears it. Where it is hidden the kit destroys
 * it for good, and drawing a destroyed one fails: another one takes its place, and doesn't speak up again by itself.
 */
export function StudioMediaPlayer({ autoPlay = false, onPlay, ...props }: StudioMediaPlayerProps) {
  const played = useRef(false);
  const [life, setLife] = useState({ number: 0, heard: false });
  useLayoutEffect(() => () => setLife(({ number }) => ({ number: number + 1, heard: played.current })), []);
  return (
    <OwnedPlayer
      key={life.number}
      autoPlay={autoPlay && !life.heard}
      onPlay={(event) => {
        played.current = true;
        onPlay?.(event);
      }}
      {...props}
    />
  );
}

function OwnedPlayer({
  src,
  sourceKey,
  playbackGroup,
  playerRef,
  children,
  poster,
  onPlay,
  onPause,
  onEnded,
  onProviderChange,
  ...props
}: StudioMediaPlayerProps) {
  const [playback] = useState(() => new Playback());
  const aecEnabled = useAecEnabled();

  useEffect(() => playback.follow(aecEnabled), [aecEnabled, playback]);

  useEffect(() => {
    const player = playerRef.current;
    return () => {
      playback.stopped();
      pauseQuietly(player);
    };
  }, [playback, playerRef, sourceKey]);

  return (
    <MediaPlayer
      artwork={poster ? [{ src: poster }] : []}
      // The kit logs each media error by itself; the controls show it.
      logLevel="silent"
      // A browser that plays such streams itself would be interrupted by the library's late arrival.
      preferNativeHLS
      {...PLAIN_GROUP}
      {...props}
      ref={playerRef}
      src={src as MediaSrc | MediaSrc[]}
      poster={poster}
      // The kit would look for one on the net.
      posterLoad={poster ? 'visible' : 'custom'}
      playsInline
      onPlay={(event) => {
        playback.started(() => pauseQuietly(playerRef.current), sourceKey, playbackGroup);
        onPlay?.(event);
      }}
      onPause={(event) => {
        playback.stopped();
        onPause?.(event);
      }}
      onEnded={(event) => {
        playback.stopped();
        onEnded?.(event);
      }}
      onProviderChange={(provider, event) => {
        playback.use(isAudioProvider(provider) || isVideoProvider(provider) ? provider.media : null);
        // Without these the kit fetches the stream libraries from the net.
        if (isHLSProvider(provider)) provider.library = () => whileShown(playerRef, import('hls.js'));
        if (isDASHProvider(provider)) provider.library = () => whileShown(playerRef, import('dashjs'));
        // All that it does at its end is to fail orders whose answer nobody waits for.
        if (isYouTubeProvider(provider)) provider.destroy = () => {};
        onProviderChange?.(provider, event);
      }}
    >
      {children}
    </MediaPlayer>
  );
}
