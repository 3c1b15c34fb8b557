/*
 * Decides what the first start shows about the media programs: nothing when they are ready, a
 * progress line while a download runs or may still begin, and otherwise a warning with buttons to
 * get them. The status is polled until it is ready, and a timer limits how long the mere
 * expectation of a download holds the buttons back.
 */
import { useEffect, useState } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import {
  mediaOperations,
  percentOf,
  useCanChooseTool,
  useMediaOperation,
  useMediaTools,
  type MediaOperation,
} from '#page/lib/machine/media-tools.ts';

const POLL_MS = 1500;
/** A few answers without a sign that the backend has begun. */
const PATIENCE_MS = 4 * POLL_MS;

/** Whether something has lasted longer than anybody should wait for it. */
function useOutlasted(lasts: boolean, ms: number): boolean {
  const [outlasted, setOutlasted] = useState(false);
  useEffect(() => {
    // When the wait ends early, the cleanup has already stopped the timer, so no late tick marks
    // it as outlasted.
    if (!lasts) return;
    const timer = setTimeout(() => setOutlasted(true), ms);
    return () => clearTimeout(timer);
  }, [lasts, ms]);
  // Joined with `lasts` so that the answer turns false in the same render in which the wait ends.
  return lasts && outlasted;
}

/** For the first start: nothing while the media programs are there, else their download, or the ways to get them. */
export function SetupMediaEngine() {
  const { t } = useTranslation();
  // Returning false ends the polling once the programs are there; until then it goes on, also
  // behind the warning.
  const { data: status, isPending, isError } = useMediaTools((latest) => (latest?.ready ? false : POLL_MS));
  const { busy, failure, run } = useMediaOperation();
  const canChoose = useCanChooseTool();
  const acquire = status?.ops?.acquire;
  // After a failed request the last known state may be stale, so an error overrules a remembered
  // 'running'.
  const running = !isError && acquire?.state === 'running';
  // No answer yet, or a backend that hasn't begun. A state of 'error' is neither, so the buttons
  // then appear without any waiting.
  const expected = (isPending || acquire?.state === 'idle') && !isError;
  // Four polls of 1500 ms make 6000 ms before an idle backend is given up on.
  const tired = useOutlasted(expected, PATIENCE_MS);
  // This return has to stay below the hooks, which must run in the same order in every render.
  if (status?.ready) return null;

  // A running download is shown however long it takes; only the expectation of one can tire.
  if (running || (expected && !tired))
    return (
      <output className="flex items-center gap-2 text-muted-foreground tabular-nums">
        <span aria-hidden className="size-1.5 animate-pulse rounded-full bg-primary motion-reduce:animate-none" />
        {[t('common.loading'), t('settings.audio_tools'), running && percentOf(acquire)].filter(Boolean).join(' ')}
      </output>
    );

  const button = (operation: MediaOperation, label: string) => (
    <Button size="sm" variant="outline" disabled={busy} onClick={() => void run(operation)}>
      {label}
    </Button>
  );
  return (
    <Callout tone="warning" title={t('settings.audio_tools')}>
      {failure && (
        <p role="alert" className="text-xs">
          {failure}
        </p>
      )}
      <div className="flex flex-wrap gap-2 pt-1">
        {button(mediaOperations.acquire, t('settings.audio_tools_update_bundle'))}
        {button(mediaOperations.takeFromSystem('ffmpeg'), t('settings.audio_tools_use_system'))}
        {canChoose && button(mediaOperations.choose('ffmpeg'), t('settings.audio_tools_choose_file'))}
      </div>
    </Callout>
  );
}
