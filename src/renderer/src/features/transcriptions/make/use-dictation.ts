import { useEffect, useState, useSyncExternalStore } from 'react';
import { tr } from '#page/i18n/index.ts';
import { endBeforeQuit } from '#page/lib/backend/activities.ts';
import { getBackendStatusSnapshot } from '#page/lib/backend/status.ts';
import { keepDictation, type Keeper } from '#page/lib/dictation/keep-dictation.ts';
import { describeDictationIssue } from '#page/lib/dictation/live/describe-issue.ts';
import { isListening, type DictationState } from '#page/lib/dictation/live/dictation-state.ts';
import { LiveDictation } from '#page/lib/dictation/live/live-dictation.ts';
import { Unheard } from '#page/lib/dictation/live/unheard.ts';
import { askBeforeLeaving } from '#page/lib/pages/leaving-question.ts';
import { useLeaving } from '#page/lib/pages/use-leaving.ts';
import { saveNow } from '#page/lib/storage/page-storage.ts';
import { toast } from '#page/lib/toast.ts';
import { leadingToTranscriptions } from '#page/lib/transcripts/transcription-job.ts';
import { dictationHeadline } from './dictation-headline.ts';

export type Dictation = DictationState & {
  busy: boolean;
  /** The history's entry whose words show here: while they are being said, and where it had no room for all of them. */
  shownId: number | undefined;
  start: () => void;
  stop: () => void;
  pause: () => void;
  /** Listens once more to what didn't become words. */
  retry: () => void;
  /** Also puts away what the last one has left. */
  cancel: () => void;
  level: () => number;
};

const isBusy = (state: DictationState) => isListening(state) || state.stage === 'transcribing';

/** Outlasts the page: what was said before somebody left it still becomes text. */
const unheard = Unheard.sinceLastTime();
const session = new LiveDictation(unheard);
session.admitUnheard('idle');
void unheard.addCutOff().then(() => session.admitUnheard('idle'));
endBeforeQuit(() => {
  session.leaveUnsettled();
  return saveNow();
});
let letGo: (() => void) | undefined;
session.subscribe(() => {
  const listens = isListening(session.getSnapshot());
  if (listens === (letGo !== undefined)) return;
  letGo?.();
  letGo = listens ? askBeforeLeaving(() => tr('transcriptions.leave')) : undefined;
});
let keep = keepDictation();
/** The history's entry with the words of the last dictation, for whoever comes back to them. */
let lastId: number | undefined;
/** Brings an entry of the history before the eyes, while the page shows. */
let show: ((id: number) => void) | undefined;

const take: Keeper = (piece, state) => {
  const id = keep(piece, state);
  if (id === undefined) return id;
  lastId = id;
  show?.(id);
  return id;
};

function start(deviceId: string): void {
  lastId = undefined;
  keep = keepDictation();
  void session.start(take, deviceId);
}

function retry(): void {
  // The words belong where those stand that had shown.
  if (unheard.draft !== undefined) keep = keepDictation({}, unheard.draft);
  void session.retry(take);
}

/** What still waits for its words is offered again. */
function cancel(): void {
  session.cancel();
  session.admitUnheard('idle');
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
  } else if (!state.text && !state.retryable) cancel();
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
  const [savedId, setSavedId] = useState(lastId);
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
    shownId: busy || state.issue === 'storage' ? savedId : undefined,
    start: () => {
      setSavedId(undefined);
      start(deviceId);
    },
    stop: () => void session.stop(),
    pause: () => session.pause(),
    retry,
    cancel,
    level: session.getLevel,
  };
}
