import { useEffect, useRef } from 'react';
import { clocks, publishPlaybackClock, resetPlaybackClock, usePlaybackSeek } from '#page/lib/audio/playback-clock.ts';
import type { PlayerRef } from './studio-media-player.tsx';

interface Options {
  source: string;
  /** What is played: another one under the same source name starts a clock of its own. */
  identity: string;
  playerRef: PlayerRef;
  time: number;
  duration: number;
  play: () => void;
  pause: () => void;
}

/**
 * Reports a player's position under its source name and obeys the requests addressed to that name.
 * Returns the way to play on past the end of a requested stretch.
 */
export function usePlaybackRequests({ source, identity, playerRef, time, duration, play, pause }: Options) {
  const seek = usePlaybackSeek(source);
  const stretch = useRef<{ end: number; entered: boolean } | null>(null);
  const act = useRef({ play, pause });

  useEffect(() => {
    act.current = { play, pause };
  });

  useEffect(() => {
    resetPlaybackClock(source);
    return () => resetPlaybackClock(source);
  }, [source, identity]);

  useEffect(() => publishPlaybackClock(source, time, duration), [source, time, duration]);

  useEffect(() => {
    const player = playerRef.current;
    // A request from before this player was there went with the clock's reset.
    if (!seek || !player || clocks.getState().get(source)?.seek !== seek) return;
    stretch.current = seek.end === undefined ? null : { end: seek.end, entered: player.currentTime <= seek.end };
    player.currentTime = seek.time;
    if (seek.play) act.current.play();
  }, [source, seek, playerRef]);

  useEffect(() => {
    const current = stretch.current;
    if (!current) return;
    // Until the jump has happened the position may still be the old one, far beyond the end.
    current.entered ||= time <= current.end;
    if (!current.entered || time < current.end) return;
    stretch.current = null;
    act.current.pause();
  }, [time]);

  return () => {
    stretch.current = null;
  };
}
