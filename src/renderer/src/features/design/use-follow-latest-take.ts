import { useEffect, useRef } from 'react';
import { useHistory } from '#page/lib/takes/history.ts';
import { useLatestOutput } from '#page/speech/generation/latest-output.ts';
import { openTake, useSelectedTake } from '#page/speech/takes/take-memory.ts';
import type { HistoryTake } from '#shared/wire/takes.ts';

interface Seen {
  output: string | null;
  open: string | null;
  /** The newest take, and the one that was open when it was made. */
  pending: { to: string; from: string } | null;
}

/** The take that takes the open one's place: the newest, unless another was opened since. Notes what it has seen. */
export function nextOpenTake(
  seen: Seen,
  open: HistoryTake | null,
  output: string | null,
  history: readonly HistoryTake[] | undefined,
): HistoryTake | undefined {
  const chosen = (open?.id ?? null) !== seen.open;
  seen.open = open?.id ?? null;
  if (output !== seen.output) {
    seen.output = output;
    seen.pending = output && open && !chosen ? { to: output, from: open.id } : null;
  }
  if (seen.pending?.from !== open?.id) seen.pending = null;
  const next = history?.find(({ id, mode }) => id === seen.pending?.to && id !== open?.id && mode === open?.mode);
  if (next) seen.pending = null;
  return next;
}

/** Where an earlier take stands beside the page, a new one takes its place. */
export function useFollowLatestTake(): void {
  const open = useSelectedTake();
  const output = useLatestOutput().result?.id ?? null;
  const { data: history } = useHistory();
  const seen = useRef<Seen>(undefined);
  useEffect(() => {
    seen.current ??= { output, open: open?.id ?? null, pending: null };
    const next = nextOpenTake(seen.current, open, output, history);
    if (next) openTake(next);
  }, [open, output, history]);
}
