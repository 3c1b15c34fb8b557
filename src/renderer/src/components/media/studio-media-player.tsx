import {
  AudioProviderLoader,
  isAudioProvider,
  isDASHProvider,
  isHLSProvider,
  isVideoProvider,
  MediaPlayer,
  MediaProvider as KitMediaProvider,
  Poster,
  useMediaRemote,
  useMediaState,
  VideoProviderLoader,
  type MediaPlayerInstance,
  type MediaPlayerProps,
  type MediaProviderProps,
  type MediaSrc,
} from '@vidstack/react';
import { useEffect, useState, type RefObject } from 'react';
import { useAecEnabled } from '#page/lib/audio/echo-cancellation.ts';
import { claimPlayback } from '#page/lib/audio/playback-owner.ts';
import { PlayerTap } from './player-tap.ts';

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

export const audioLoaders = [StudioAudioLoader];
export const videoLoaders = [StudioVideoLoader];

export function MediaProvider(props: MediaProviderProps) {
  return <KitMediaProvider {...props} />;
}

/** A source as this application makes them; the kit's own type lists fewer formats than the browser plays. */
export type PlayerSource = string | { src: string; type: string };

interface StudioMediaPlayerProps extends Omit<MediaPlayerProps, 'src' | 'ref'> {
  src: PlayerSource | readonly PlayerSource[];
  /** Names the playback: its clock, its claim and what the dock shows go by it. */
  sourceKey: string;
  /** Players of one group may play together. */
  playbackGroup?: string | undefined;
  playerRef: PlayerRef;
}

interface Playback {
  tap: PlayerTap;
  element: HTMLMediaElement | null;
  release: (() => void) | undefined;
}

/** Refusals are no news here: the player's state tells what came of it. */
export function playQuietly(player: Player | null) {
  player?.play().catch(() => {});
}

export function pauseQuietly(player: Player | null) {
  player?.pause().catch(() => {});
}

/** Every player of the page: one plays at a time, and the echo canceller hears it. */
export function StudioMediaPlayer({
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
  const [playback] = useState<Playback>(() => ({ tap: new PlayerTap(), element: null, release: undefined }));
  const aecEnabled = useAecEnabled();

  const stopped = () => {
    playback.tap.detach();
    playback.release?.();
    playback.release = undefined;
  };

  useEffect(() => {
    if (!aecEnabled) playback.tap.detach();
    else if (playback.element && !playback.element.paused) void playback.tap.attach(playback.element);
  }, [aecEnabled, playback]);

  useEffect(() => {
    const player = playerRef.current;
    return () => {
      playback.tap.detach();
      playback.release?.();
      playback.release = undefined;
      pauseQuietly(player);
    };
  }, [playback, playerRef, sourceKey]);

  return (
    <MediaPlayer
      artwork={poster ? [{ src: poster }] : []}
      // The kit logs each media error by itself; the controls show it.
      logLevel="silent"
      {...props}
      ref={playerRef}
      src={src as MediaSrc | MediaSrc[]}
      poster={poster}
      playsInline
      onPlay={(event) => {
        void playback.tap.attach(playback.element);
        playback.release ??= claimPlayback(() => pauseQuietly(playerRef.current), sourceKey, playbackGroup);
        onPlay?.(event);
      }}
      onPause={(event) => {
        stopped();
        onPause?.(event);
      }}
      onEnded={(event) => {
        stopped();
        onEnded?.(event);
      }}
      onProviderChange={(provider, event) => {
        playback.tap.detach();
        playback.element = isAudioProvider(provider) || isVideoProvider(provider) ? provider.media : null;
        // Without these the kit fetches the stream libraries from the net.
        if (isHLSProvider(provider)) provider.library = () => import('hls.js');
        if (isDASHProvider(provider)) provider.library = () => import('dashjs');
        onProviderChange?.(provider, event);
      }}
    >
      {children}
    </MediaPlayer>
  );
}
