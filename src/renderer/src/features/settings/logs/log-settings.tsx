/*
 * Shows the log of the backend or of the interface, with search, copying, clearing and a way to
 * hand recent problems to a repair agent. The lines come from useLog for the chosen source, are
 * narrowed by the filter, and what remains feeds the list, the copy and the problems alike.
 * Copying, clearing and opening the file go through one shared action, so they share its busy
 * state and its failure. A change of source resets the open question and the copied mark.
 */
import { Bot, Check, Copy, RefreshCw, Trash2 } from 'lucide-react';
import { useMemo, useState } from 'react';
import { useStore } from 'zustand';
import { CrashDetails } from '#page/components/crash-details.tsx';
import { QuestionInPlace } from '#page/components/question-in-place.tsx';
import { SearchField } from '#page/components/search-field.tsx';
import { MissingBackend } from '#page/components/settings/backend-settings.tsx';
import { BarTool } from '#page/components/settings/bar-tool.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { ToggleGroup, ToggleGroupItem } from '#page/components/ui/toggle-group.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { untrustedLog } from '#page/lib/diagnostics/untrusted-text.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import { useFollowEnd } from '#page/lib/layout/use-follow-end.ts';
import { logSeverity, stripLogAnsi } from '#page/lib/log-format.ts';
import { openRepairAgent, repairAgents } from '#page/lib/repair-request.ts';
import { reportScrubber } from '#page/lib/report/public-text.ts';
import { LogFile } from './log-file.tsx';
import { LogLines } from './log-lines.tsx';
import { clearLog, useLog, type LogSource } from './use-log.ts';

const SOURCES: readonly LogSource[] = ['backend', 'frontend'];
const FOLLOW_PX = 32;
/**
 * With 55 errors and warnings showing, the last 40 are handed over, in their order.
 */
const REPORTED_LINES = 40;

/**
 * Joined without a separator, because the lines carry their own line ends; useLog adds them where
 * it builds lines itself.
 */
const plain = (lines: readonly string[]) => lines.map(stripLogAnsi).join('');

/** What went wrong last, among the lines that show. */
const problemsIn = (lines: readonly string[]) =>
  plain(lines.filter((line) => ['error', 'warning'].includes(logSeverity(line))).slice(-REPORTED_LINES));

/** What the backend and the interface have written down, as it comes. */
export function LogSettings() {
  const { t } = useTranslation();
  const [source, setSource] = useState<LogSource>('backend');
  const [filter, setFilter] = useState('');
  // Clearing takes two steps: the tool only opens the question, and confirming it does the work.
  const [asksToClear, setAsksToClear] = useState(false);
  const [copied, setCopied] = useState(false);
  // A failure of an action is shown before an error of the query, as there is one callout for
  // both.
  const { run, busy, failure, dismiss } = useOneAction();
  const { lastCrash } = useBackendStatus();
  const { lines, gone, file, error, isFetching, refetch } = useLog(source);
  const { scroller, followEnd } = useFollowEnd(FOLLOW_PX);
  const agentInstalled = useStore(repairAgents, ({ installed }) => installed);

  // Case does not matter. An empty filter returns the very same array, so the memoized list need
  // not render again when something else on the page changes.
  const visible = useMemo(() => {
    const wanted = filter.toLocaleLowerCase();
    return wanted ? lines.filter((line) => line.toLocaleLowerCase().includes(wanted)) : lines;
  }, [lines, filter]);
  // Follows the filter, so only problems that show are handed on. Without any it is an empty
  // string, which disables the agent's button.
  const problems = useMemo(() => problemsIn(visible), [visible]);

  // The search text is kept, so the same words can be looked for in the other log.
  const show = (next: LogSource) => {
    setSource(next);
    // The question and its confirmation both use the current source. Left open, a question asked
    // about one log would turn into one about the other.
    setAsksToClear(false);
    setCopied(false);
    dismiss();
    // The other log should open at its newest lines, wherever the last one was scrolled to.
    followEnd();
  };
  const copy = () =>
    run(async () => {
      // Taken once, so the scrubber is prepared from exactly the text it is then applied to, even
      // if new lines arrive meanwhile.
      const text = plain(visible);
      // It is copied for others to read.
      const clean = await reportScrubber(text);
      await navigator.clipboard.writeText(clean(text));
      // Set only after the clipboard has taken the text; a failure before this leaves the button's
      // label as it was.
      setCopied(true);
    });
  const clear = () =>
    run(async () => {
      // The order matters: the log is emptied first and then read again, so the question closes
      // over the new state. If clearing fails, the question stays open beside the error.
      await clearLog(source);
      // By default a refetch replaces one already running, so a poll begun before the clearing
      // does not bring the old lines back. The refresh button asks for the opposite and joins a
      // running poll.
      await refetch();
      setAsksToClear(false);
    });

  return (
    <div className="@container/bar flex min-h-0 flex-1 flex-col [&>*+*]:border-t">
      {lastCrash && (
        <div className="max-h-1/2 shrink-0 overflow-y-auto px-(--margin) py-3">
          <CrashDetails />
        </div>
      )}
      <div className="flex flex-wrap items-center gap-2 px-(--margin) py-3">
        <ToggleGroup
          aria-label={t('settings.logs')}
          value={[source]}
          onValueChange={([next]) => next && show(next as LogSource)}
        >
          {SOURCES.map((name) => (
            <ToggleGroupItem key={name} value={name}>
              {t(`common.${name}`)}
            </ToggleGroupItem>
          ))}
        </ToggleGroup>
        <div className="max-w-72 min-w-40 flex-1">
          <SearchField
            label={t('common.search')}
            value={filter}
            onValueChange={(text) => {
              setFilter(text);
              // The copied text was that of the earlier filter, so the mark no longer fits what
              // shows.
              setCopied(false);
            }}
          />
        </div>
        <div className="ms-auto flex items-center gap-1">
          {agentInstalled && (
            <BarTool
              label={t('repairAgent.title')}
              icon={<Bot />}
              disabled={!problems}
              onClick={() => openRepairAgent(untrustedLog('Log', problems))}
            />
          )}
          <BarTool
            label={t('common.refresh')}
            icon={<RefreshCw className={isFetching ? 'animate-spin [animation-delay:300ms]' : undefined} />}
            // It has the focus while a poll runs.
            onClick={() => void refetch({ cancelRefetch: false })}
          />
          <BarTool
            label={copied ? t('transcriptions.copied') : t('logs.copy_visible')}
            icon={copied ? <Check /> : <Copy />}
            disabled={visible.length === 0}
            onClick={() => void copy()}
          />
          <IconTool className="flush-end" label={t('common.clear')} onClick={() => setAsksToClear(true)}>
            <Trash2 />
          </IconTool>
        </div>
      </div>
      {file && <LogFile path={file} onOpen={(open) => void run(open)} />}
      {asksToClear && (
        <QuestionInPlace
          className="px-(--margin) py-3"
          question={t(`settings.clear_${source}_confirm`)}
          confirmLabel={t('common.clear')}
          busy={busy}
          onConfirm={() => void clear()}
          onCancel={() => setAsksToClear(false)}
        />
      )}
      {gone && <MissingBackend asRow className="rounded-none! px-(--margin)" />}
      {(failure || error) && (
        <Callout tone="error" asRow className="rounded-none! px-(--margin)" title={t('common.error')}>
          <p>{failure?.reason ?? describeError(error)}</p>
        </Callout>
      )}
      <LogLines
        scroller={scroller}
        lines={visible}
        empty={t(filter && lines.length > 0 ? 'common.no_matches' : `logs.empty_${source}`)}
      />
    </div>
  );
}
