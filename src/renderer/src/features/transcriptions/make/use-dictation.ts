import { useEffect, useState, useSyncExternalStore } from 'react';
import { tr } from '#page/i18n/index.ts';
import { getBackendStatusSnapshot } from '#page/lib/backend/status.ts';
import { keepDictation } from '#page/lib/dictation/keep-dictation.ts';
import { describeDictationIssue } from '#page/lib/dictation/live/describe-issue.ts';
import { LiveDictation, type DictationState } from '#page/lib/dictation/live/live-dictation.ts';
import { useLeaving } from '#page/lib/pages/use-leaving.ts';
import { toast } from '#page/lib/toast.ts';
import { leadingToTranscriptions } from '#page/lib/transcripts/transcription-job.ts';
import { dictationHeadline } from './dictation-headline.ts';

export interface Dictation extends DictationState {
  busy: boolean;
  /** The history's entry that grows with what is being said. */
  growingId: number | undefined;
  start: () => void;
  stop: () => void;
  pause: () => void;
  /** Listens once more to what didn't become words. */
  retry: () => void;
  /** Also puts away what the last one has left. */
  cancel: () => void;
  level: () => number;
}

/** Outlasts the page: what was said before somebody left it still becomes text. */
const session = new LiveDictation();
/** Brings an entry of the history before the eyes, while the page shows. */
let show: ((id: number) => void) | undefined;

const isBusy = ({ stage }: DictationState) => ['starting', 'recording', 'transcribing'].includes(stage);

function start(deviceId: string): void {
  const keep = keepDictation();
  void session.start((piece, state) => {
    const id = keep(piece, state);
    if (id !== undefined) show?.(id);
  }, deviceId);
}

/** Whoever leaves has finished speaking. */
function leave(): void {
  const state = session.getSnapshot();
  if (isBusy(state)) {
    const unfollow = session.subscribe(() => {
      if (isBusy(session.getSnapshot())) return;
      unfollow();
      if (!show) tellElsewhere(session.getSnapshot());
    });
    void session.stop();
  } else if (!state.text && !state.retryable) session.cancel();
}

function tellElsewhere(state: DictationState): void {
  const options = { id: 'dictation', ...leadingToTranscriptions() };
  const description = describeDictationIssue(state, getBackendStatusSnapshot().stage);
  if (state.stage === 'error')
    toast.error(tr(dictationHeadline(state)), { ...options, ...(description && { description }) });
  else if (state.text) toast.success(tr('transcriptions.title'), options);
}

/** Text while somebody speaks. It goes to the history as it grows. */
export function useDictation(deviceId: string, onSaved: (id: number) => void): Dictation {
  const state = useSyncExternalStore(session.subscribe, session.getSnapshot);
  const [savedId, setSavedId] = useState<number>();
  useEffect(() => {
    show = (id) => {
      setSavedId(id);
      onSaved(id);
    };
    return () => (show = undefined);
  });
  useLeaving(leave);
  const busy = isBusy(state);
  return {
    ...state,
    busy,
    growingId: busy ? savedId : undefined,
    start: () => {
      setSavedId(undefined);
      start(deviceId);
    },
    stop: () => void session.stop(),
    pause: () => session.pause(),
    retry: () => void session.retry(),
    cancel: () => session.cancel(),
    level: session.getLevel,
  };
}
