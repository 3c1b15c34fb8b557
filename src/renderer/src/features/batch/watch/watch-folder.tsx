/*
 * Shows either a button that starts watching a folder or, once there is a path, the watched folder
 * with its count of films and the controls to pause and stop. The state lives in the module behind
 * useWatchedFolder and not in these components, so it outlasts them. They supply the current wish
 * and send presses to that module's functions.
 */
import { FolderSearch, Pause, Play, Square } from 'lucide-react';
import type { OndrelleBridge } from '#bridge/table.ts';
import { PipelineFailure } from '#page/components/failure/pipeline-failure.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { getBridge } from '#page/lib/bridge.ts';
import {
  dismissWatchError,
  folderName,
  startWatching,
  stopWatching,
  togglePause,
  useWatchedFolder,
  type WatchWish,
} from './watch.ts';

/** Dubs whatever film lands in a folder from now on. Only the application's window can do that. */
export function WatchFolder(wish: WatchWish) {
  // Without a bridge nothing is drawn. The hooks sit in the inner component, so they run only
  // where there is a folder to watch, and no hook is called conditionally.
  const watch = getBridge()?.watch;
  return watch && <Watch watch={watch} wish={wish} />;
}

/**
 * While this is mounted its wish is the one that new films are dubbed by. Once it unmounts the
 * wish is taken away: the folder stays watched, but no film is enqueued until a wish is there
 * again.
 */
function Watch({ watch, wish }: { watch: OndrelleBridge['watch']; wish: WatchWish }) {
  const { t } = useTranslation();
  // `idle` is wider than `paused`: it also holds when the wish is disabled or names no language.
  // The status then reads as paused while the button still offers to pause, since that one follows
  // `paused` alone.
  const { path, starting, paused, idle, added, error } = useWatchedFolder(wish);
  // The last part of the path that isn't empty, with either kind of slash: `/films/new/` gives
  // `new`. The full path stays in the tooltip.
  const folder = folderName(path ?? '');
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-2">
      {path === undefined ? (
        <Button
          variant="outline"
          className="w-full"
          disabled={starting || wish.disabled === true || wish.langs.length === 0}
          aria-busy={starting}
          onClick={() => void startWatching(watch)}
        >
          <FolderSearch aria-hidden />
          {starting ? t('common.loading') : t('batch.watch_folder')}
        </Button>
      ) : (
        <div className="flex gap-2">
          <FolderSearch aria-hidden className="mt-1.5 text-icon-muted" />
          <div className="min-w-0 flex-1 py-1 text-xs text-muted-foreground">
            <p role="status" title={path} className="truncate text-sm font-medium text-foreground">
              {t(idle ? 'batch.watch_paused' : 'batch.watching', { folder })}
            </p>
            {!idle && <p className="wrap-anywhere">{t('batch.watch_started', { folder })}</p>}
            <p className="tabular-nums">{t('batch.watch_added', { count: added })}</p>
          </div>
          <span className="flex">
            <IconTool label={t(paused ? 'batch.watch_resume' : 'batch.watch_pause')} onClick={togglePause}>
              {paused ? <Play /> : <Pause />}
            </IconTool>
            <IconTool label={t('batch.watch_stop')} className="flush-end" onClick={stopWatching}>
              <Square />
            </IconTool>
          </span>
        </div>
      )}
      {error && <PipelineFailure fallback={error} onDismiss={dismissWatchError} />}
    </div>
  );
}
