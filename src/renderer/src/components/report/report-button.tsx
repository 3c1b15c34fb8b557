/*
 * Shows a button that files a bug report: it asks for a summary, checks for a newer version and
 * then opens the report's address in the browser. A press runs `begin`, and the dialog's submit
 * runs `report()`. If a newer version turns up, that run ends early and the confirm dialog takes
 * over. There, confirming leads to the updates page, while cancelling calls `report` again with
 * the latest version, which skips the check. The summary stays in this component's state
 * throughout, so the second run still has it.
 */
import { useState } from 'react';
import { tr, useTranslation } from '#page/i18n/index.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { bugReportAddress, firstCharacters, oneLine } from '#page/lib/report/bug-report.ts';
import { messageOf } from '#page/lib/report/issue-address.ts';
import { openWebLink } from '#page/lib/web-link.ts';
import { scrubText } from '#shared/utils/scrub.ts';
import type { UpdateState } from '#shared/wire/updates.ts';
import { FailureNote } from '../settings/failure-note.tsx';
import { Button } from '../ui/button.tsx';
import { ConfirmDialog } from '../ui/confirm-dialog.tsx';
import type { ReportBugProps } from './report-bug.tsx';
import { ReportDialog } from './report-dialog.tsx';

const PREFILLED_CHARS = 80;
const NEWER: readonly UpdateState['status'][] = ['available', 'downloading', 'downloaded'];

/** The versions in use and at hand, when these differ: the bug may be mended by now. */
async function findNewerVersion() {
  const state = await getBridge()
    ?.updates.getState()
    .catch(() => undefined);
  // A missing bridge or a failed query leaves `state` undefined and gives null, so this check
  // can't hold up a report. A version number alone isn't enough: the status must be in `NEWER`
  // too.
  if (!state?.availableVersion || !NEWER.includes(state.status)) return null;
  return { current: state.currentVersion, latest: state.availableVersion };
}

/** Browsers open a window only at the very moment of a click, so it is there before its address. */
function openEmptyWindow(): Window {
  const opened = window.open('about:blank', '_blank');
  if (!opened) throw new Error(tr('reportBug.window_refused'));
  // Cuts the new window's way back to this page. The `noopener` feature would do so too, but then
  // `window.open` returns null and the address couldn't be set later.
  opened.opener = null;
  return opened;
}

export function ReportButton({ error, setup = false, variant = 'outline' }: ReportBugProps) {
  const { t } = useTranslation();
  const { navigate } = usePages();
  const { run, busy, failure } = useOneAction();
  const [open, setOpen] = useState(false);
  const [summary, setSummary] = useState('');
  const [newer, setNewer] = useState<{ current: string; latest: string } | null>(null);

  const begin = () => {
    // Fills an empty summary only, so words typed before the dialog was closed survive. Scrubbing
    // comes before the cut, because a cut could leave half of something that scrubbing knows only
    // as a whole.
    if (!summary && error) setSummary(firstCharacters(oneLine(scrubText(messageOf(error))), PREFILLED_CHARS));
    setOpen(true);
  };
  /** `despite`: a newer version that somebody has been told of. */
  const report = (despite?: string) =>
    run(async () => {
      const found = despite ? null : await findNewerVersion();
      if (found) return setNewer(found);
      // Only without a bridge is a window needed; this has to come before the wait for the
      // address.
      const opened = getBridge() ? null : openEmptyWindow();
      try {
        const address = await bugReportAddress({ summary, error, setup, newerVersion: despite });
        if (!opened) await openWebLink(address);
        else if (address && !opened.closed) opened.location.replace(address);
      } catch (thrown) {
        // Otherwise a blank window would be left behind when the address can't be made.
        opened?.close();
        throw thrown;
      }
    });

  return (
    <>
      <Button variant={variant} size="sm" title={t('reportBug.title')} disabled={busy} aria-busy={busy} onClick={begin}>
        {t(busy ? 'common.loading' : 'reportBug.label')}
      </Button>
      <FailureNote failure={failure} />
      <ReportDialog
        open={open}
        onOpenChange={setOpen}
        summary={summary}
        onSummaryChange={setSummary}
        onSubmit={() => void report()}
      />
      <ConfirmDialog
        open={newer !== null}
        onOpenChange={() => setNewer(null)}
        title={t('reportBug.staleTitle')}
        description={t('reportBug.staleMessage', {
          current: `v${newer?.current}`,
          latest: `v${newer?.latest}`,
        })}
        confirmLabel={t('reportBug.staleView')}
        cancelLabel={t('reportBug.staleFileAnyway')}
        destructive={false}
        onConfirm={() => navigate('/settings/updates')}
        onCancel={() => void report(newer?.latest)}
      />
    </>
  );
}
