/*
 * Shows the translation runs of the open dub in a dock, with the newest one's status in the header
 * and all of them below in a scrolling list. The chosen tab and whether the dock is open live in
 * the shared activity store, which the tabs and the close button write to. While a run is going
 * the header offers to cancel the dub, and closing takes that button's place afterwards. Each run
 * also learns whether a later one has superseded it, which decides if it may offer a retry.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { Bot, X } from 'lucide-react';
import { Button } from '#page/components/ui/button.tsx';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#page/components/ui/tabs.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useDub } from '#page/lib/dubbing/dub-session.ts';
import { cancelDub } from '#page/lib/dubbing/steps/stop.ts';
import {
  isByProgram,
  shownRuns,
  translationActivity,
  useTranslationActivity,
  type TranslationRun,
} from '#page/lib/dubbing/translation-activity.ts';
import { formatTimestamp } from '#page/lib/format/seconds.ts';
import { useNow } from '#page/lib/hooks/use-now.ts';
import { useFollowEnd } from '#page/lib/layout/use-follow-end.ts';
import { DockFrame } from '../dock-frame.tsx';
import { useRunNames } from './run-names.ts';
import { RunView } from './run-view.tsx';

const NEAR_END = 40;
/**
 * Drives the tab triggers and the panels alike, so both come in the same order and have matching
 * names.
 */
const TABS = ['output', 'logs'] as const;

/**
 * How the translations of the open dub do: their lines, and what the agent program says. A low window has room for how
 * far they are, and no more.
 */
export function TranslationDock() {
  const { t } = useTranslation();
  const jobId = useDub((session) => session.jobId);
  const { tab, ...activity } = useTranslationActivity();
  const runs = shownRuns(activity, jobId);
  const latest = runs.at(-1);
  // Without a run there is no frame at all. The hooks stand above this return because React needs
  // them called in the same order on each render.
  if (!latest) return null;
  // Looks at all the runs and not just the latest, as an earlier one may still be going when the
  // latest has ended.
  const working = runs.some(({ status }) => status === 'running');
  // Without a run by a program the tabs are held at the output, but the stored choice isn't
  // touched. It applies again as soon as such a run is shown.
  const hasLogs = runs.some(isByProgram);
  const labels = { output: t('dubActivity.output'), logs: t('logs.title') };
  return (
    <DockFrame label={labels.output}>
      <Tabs
        value={hasLogs ? tab : 'output'}
        onValueChange={(next: (typeof TABS)[number]) => translationActivity.setState({ tab: next })}
        className="min-h-0 flex-1 gap-0"
      >
        <header className="flex min-h-11 items-center gap-3 border-b px-4 py-1.5">
          <Bot aria-hidden className="text-muted-foreground" />
          <RunStatus run={latest} working={working} />
          {hasLogs && (
            <TabsList aria-label={t('common.details')} activateOnFocus className="low:hidden">
              {TABS.map((name) => (
                <TabsTrigger key={name} value={name} id={`translation-${name}-tab`}>
                  {labels[name]}
                </TabsTrigger>
              ))}
            </TabsList>
          )}
          {working ? (
            <Button variant="outline" size="sm" onClick={() => void cancelDub()}>
              {t('common.cancel')}
            </Button>
          ) : (
            <IconTool
              label={t('common.close')}
              className="flush-end"
              onClick={() => translationActivity.setState({ open: false })}
            >
              <X />
            </IconTool>
          )}
        </header>
        {TABS.map((name) => (
          <TabsContent key={name} value={name} id={`translation-${name}-panel`} className="min-h-0 low:hidden">
            <Runs runs={runs} tab={name} working={working} />
          </TabsContent>
        ))}
      </Tabs>
    </DockFrame>
  );
}

const STATUS = {
  running: 'dub.translating',
  complete: 'repairAgent.complete',
  cancelled: 'dubActivity.cancelled',
  failed: 'common.error',
} as const;

function RunStatus({ run, working }: { run: TranslationRun; working: boolean }) {
  const { t } = useTranslation();
  const now = useNow(working);
  const { status, rows, startedAt, endedAt } = run;
  const names = useRunNames(run);
  // A row with an error doesn't count as done even if it has a text: of 10 rows, 7 with a text and
  // one of those with an error, 6 are done.
  const done = rows.filter(({ text, error }) => text && !error).length;
  // Counts up to now while there is no end time and stands still after that. A start at 1000 ms
  // and a now of 66900 ms give 65 seconds; a now that lies before the start gives 0 and not a
  // negative time.
  const seconds = Math.max(0, Math.floor(((endedAt ?? now) - startedAt) / 1000));
  return (
    <div role="status" className="min-w-0 flex-1">
      <p className="truncate font-medium">{joinFacts([t(STATUS[status]), ...names])}</p>
      <p className="truncate text-xs text-muted-foreground tabular-nums">
        {t('dubActivity.progress', { done, total: rows.length })}
        {' · '}
        <span aria-hidden={status === 'running'}>{formatTimestamp(seconds, { decimals: 0 })}</span>
      </p>
    </div>
  );
}

function Runs({ runs, tab, working }: { runs: TranslationRun[]; tab: (typeof TABS)[number]; working: boolean }) {
  const { scroller } = useFollowEnd(NEAR_END);
  return (
    <div ref={scroller} className="h-full overflow-y-auto">
      <div className="grid grid-cols-[minmax(0,1fr)] gap-4 px-4 py-3">
        {runs.map((run, at) => {
          // Takes the runs as ordered from oldest to newest. With German, French and German again,
          // all for the same purpose, the first has a successor and can't be retried, while the
          // second and the third can.
          const again = runs
            .slice(at + 1)
            .some(({ target, purpose }) => target === run.target && purpose === run.purpose);
          return <RunView key={run.id} run={run} tab={tab} retries={!again} working={working} />;
        })}
      </div>
    </div>
  );
}
