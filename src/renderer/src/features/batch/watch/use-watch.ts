/*
 * Polls a picked folder and has the host enqueue each film that newly lands there. Starting a
 * watch primes a tracker with what is there already and stores it with the selection; an effect on
 * that stored source then runs the timer, and its cleanup ends the host's watch. The wishes reach
 * the running loop through a ref, so a changed language or a pause doesn't restart it. A film that
 * can't be enqueued leaves the watch going, while a failed scan ends it.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { WatchSelection } from '#shared/wire/desktop.ts';
import type { OndrelleBridge } from '#bridge/table.ts';
import { tr } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { createIngestTracker } from './ingest-tracker.ts';

/** The host doesn't tell of changes. */
export const WATCH_POLL_MS = 5000;

export interface WatchWish {
  /** Codes of the languages that new films are dubbed into. */
  langs: readonly string[];
  voiceId: string;
  preserveBg: boolean;
  disabled?: boolean;
  /** A film was given to the queue. */
  onAdded: () => void;
}

/**
 * The tracker travels with the selection it was primed for, so a newly picked folder never
 * inherits the keys of the former one.
 */
interface Source extends WatchSelection {
  tracker: ReturnType<typeof createIngestTracker>;
}

/** Follows a folder for as long as it is shown, and has the host hand over each film that lands there. */
export function useWatch(watch: OndrelleBridge['watch'], wish: WatchWish) {
  const [source, setSource] = useState<Source | null>(null);
  const [starting, setStarting] = useState(false);
  const [paused, setPaused] = useState(false);
  const [added, setAdded] = useState(0);
  const [error, setError] = useState('');
  const idle = paused || wish.disabled === true || wish.langs.length === 0;
  /** What holds now, for work that began earlier. */
  const latest = useRef({ ...wish, idle });
  const shown = useRef(false);
  // Without a dependency list this runs after each render, so a loop that began earlier reads the
  // newest wishes and onAdded.
  useLayoutEffect(() => {
    latest.current = { ...wish, idle };
  });
  useEffect(() => {
    shown.current = true;
    return () => void (shown.current = false);
  }, []);

  // The host may have ended it by itself.
  const release = ({ token }: WatchSelection) => void watch.stop(token).catch(() => {});

  async function start() {
    if (starting) return;
    setStarting(true);
    setError('');
    let picked: WatchSelection | null = null;
    try {
      picked = await watch.pick();
      if (!picked) return;
      const tracker = createIngestTracker();
      tracker.prime(await watch.scan(picked.token));
      // The page may have gone while the dialog or the scan was open. No effect would then stop
      // this token, so it is given back here.
      if (!shown.current) return release(picked);
      setAdded(0);
      setPaused(false);
      setSource({ ...picked, tracker });
    } catch (cause) {
      // A scan that fails after the choice leaves a token that never became a source, and so has
      // no cleanup of its own.
      if (picked) release(picked);
      setError(`${tr('batch.watch_start_failed')} ${describeError(cause)}`);
    } finally {
      setStarting(false);
    }
  }

  useEffect(() => {
    if (!source) return;
    const { token, tracker } = source;
    let active = true;
    let running = false;

    async function look() {
      // A film must look alike in two listings. One that lands 2 s after a listing is noted 3 s
      // later and released at the next, 8 s after landing.
      const released = tracker.next(await watch.scan(token));
      for (const entry of released) {
        const { idle: isIdle, langs, voiceId, preserveBg } = latest.current;
        // Asked for each film, as a pause or a stop may come while an earlier one is being
        // enqueued. The rest go back to the tracker and come out at the first listing after the
        // pause.
        if (!active || isIdle) {
          tracker.unsee(entry);
          continue;
        }
        try {
          await watch.enqueue({ token, entry, langs: [...langs], voiceId, preserveBg });
          if (!active) continue;
          setAdded((count) => count + 1);
          setError('');
          latest.current.onAdded();
        } catch (cause) {
          tracker.retry(entry);
          if (active) setError(describeError(cause));
        }
      }
    }

    const timer = setInterval(() => {
      // A scan or an upload may outlast the interval; the tick is then skipped, so two runs never
      // share the tracker at once.
      if (running || latest.current.idle) return;
      running = true;
      look()
        .catch((cause: unknown) => {
          if (!active) return;
          setSource(null);
          setError(`${tr('batch.watch_failed')} ${describeError(cause)}`);
        })
        .finally(() => (running = false));
    }, WATCH_POLL_MS);
    // Runs on stop, on a new source and on unmount. A run still under way sees `active` turn false
    // and touches no state afterwards.
    return () => {
      active = false;
      clearInterval(timer);
      void watch.stop(token).catch(() => {});
    };
  }, [source, watch]);

  return {
    path: source?.path,
    starting,
    paused,
    idle,
    added,
    error,
    start,
    stop: () => setSource(null),
    togglePause: () => setPaused(!paused),
    dismissError: () => setError(''),
  };
}
