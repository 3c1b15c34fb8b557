import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';

export interface PlaybackSeek {
  id: number;
  time: number;
  play?: true;
  end?: number;
}

export interface PlaybackClock {
  time: number;
  duration: number;
  seek?: PlaybackSeek;
}

/** Shared, so that a reader of a source without a player isn't woken by the others. */
export const emptyClock: PlaybackClock = { time: 0, duration: 0 };

export const clocks = createStore<ReadonlyMap<string, PlaybackClock>>(() => new Map());

let seekId = 0;

const read = (source: string) => clocks.getState().get(source) ?? emptyClock;

const write = (source: string, clock: PlaybackClock) =>
  clocks.setState(new Map(clocks.getState()).set(source, clock), true);

const within = (time: number, duration: number) => Math.max(0, duration > 0 ? Math.min(time, duration) : time);

/** A player's report. It leaves a pending request as it is, so that nothing is asked twice. */
export function publishPlaybackClock(source: string, time: number, duration: number) {
  const next = {
    time: Number.isFinite(time) && time >= 0 ? time : 0,
    duration: Number.isFinite(duration) && duration > 0 ? duration : 0,
  };
  const old = clocks.getState().get(source);
  if (old && old.time === next.time && old.duration === next.duration) return;
  write(source, { ...old, ...next });
}

export function requestPlaybackSeek(source: string, time: number) {
  if (!Number.isFinite(time)) return;
  const clock = read(source);
  const target = within(time, clock.duration);
  write(source, { ...clock, time: target, seek: { id: ++seekId, time: target } });
}

/** Asks the source's player to play from `start` and to pause at `end`. */
export function requestPlaybackRange(source: string, start: number, end: number) {
  if (!Number.isFinite(start) || !Number.isFinite(end) || end <= start) return;
  const clock = read(source);
  const target = within(start, clock.duration);
  const stop = Math.max(target, within(end, clock.duration));
  write(source, { ...clock, time: target, seek: { id: ++seekId, time: target, play: true, end: stop } });
}

export function resetPlaybackClock(source: string) {
  const all = clocks.getState();
  if (!all.has(source)) return;
  const rest = new Map(all);
  rest.delete(source);
  clocks.setState(rest, true);
}

export function usePlaybackClock(source: string) {
  return useStore(clocks, (all) => all.get(source) ?? emptyClock);
}

/** The newest request to the source's player; every request is a new value, even for the same time. */
export function usePlaybackSeek(source: string) {
  return useStore(clocks, (all) => all.get(source)?.seek);
}
