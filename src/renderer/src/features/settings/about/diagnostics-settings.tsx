/*
 * Offers three ways to look into a fault: run the self-check, save a bundle of diagnostics, or
 * copy the report as text. They share one `useOneAction`, so one runs at a time, and a failure
 * appears under the title that belongs to its action. The check's report is kept in state, where
 * the list shows it and copying uses it again.
 */
import { Activity, Copy, Download } from 'lucide-react';
import { useState, type ReactNode } from 'react';
import { SettingsActionError } from '#page/components/settings/settings-action-error.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Button, type ButtonProps } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { ApiError } from '#page/lib/api/api-error.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { getBackendStatusSnapshot } from '#page/lib/backend/status.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import { reportScrubber } from '#page/lib/report/public-text.ts';
import { saveSetupLog } from '#page/lib/report/save-setup-log.ts';
import { toast } from '#page/lib/toast.ts';
import { reportText } from '#shared/utils/self-check-report.ts';
import * as systemRoutes from '#shared/wire/routes/system.ts';
import type { DiagnosticBundle, SelfCheckReport } from '#shared/wire/system-info.ts';
import { SelfCheckList } from './self-check-list.tsx';

type Action = 'check' | 'bundle' | 'copy';

/** One that hangs has to be told of, too. */
const ANSWER_MS = 20_000;

/** Undefined where the backend doesn't answer and the host can tell what it knows. */
async function writtenByBackend(): Promise<DiagnosticBundle | undefined> {
  // The `await` in the return matters: without it a rejection would pass by this `catch`. Only an
  // error with status 0, and only where there is a bridge, leads to the fallback. An answer such
  // as 500 is thrown on and shown as the failure.
  try {
    const signal = AbortSignal.timeout(ANSWER_MS);
    return await apiJson(systemRoutes.writeBundle, { query: { network: false }, signal });
  } catch (error) {
    if (getBridge() && error instanceof ApiError && error.status === 0) return undefined;
    throw error;
  }
}

/** Finds out what is wrong, and gives it to whoever is asked for help. */
export function DiagnosticsSettings() {
  const { t } = useTranslation();
  const [report, setReport] = useState<SelfCheckReport>();
  const { run, busy, running, failure, dismiss } = useOneAction<Action>();

  async function checkItself() {
    const found = await apiJson(systemRoutes.diagnose, { query: { network: true } });
    setReport(found);
    // Handed back as well as stored, because `report` in the running closure doesn't change until
    // the next render, and copying needs it right away.
    return found;
  }
  const actions: Record<Action, () => Promise<unknown>> = {
    check: checkItself,
    async copy() {
      // Uses the report on view if there is one, else makes one first, which then appears in the
      // list too. The text goes through the scrubber built for this report before it reaches the
      // clipboard.
      const found = report ?? (await checkItself());
      const clean = await reportScrubber(found);
      await navigator.clipboard.writeText(clean(reportText(found)));
      toast.success(t('backend.diagnostics_copied'));
    },
    async bundle() {
      const written = await writtenByBackend();
      // Here the setup log is saved in place of the bundle, so the toast about a saved bundle is
      // skipped.
      if (!written) return saveSetupLog();
      const { filename, path } = written;
      // On another machine it can't be shown, but fetched.
      const files = getBackendStatusSnapshot().remote ? undefined : getBridge()?.files;
      // With file access on the same machine the bundle is shown in its folder. With a remote
      // backend, or without a bridge, `files` is undefined, so the toast gives the path instead
      // and the next line does nothing.
      toast.success(t('about.bundle_saved', { filename }), files ? {} : { description: path });
      await files?.revealPath(path);
    },
  };
  // The text for a failed check has a place for the message. It is filled with nothing and
  // trimmed, as the reason is shown separately as the detail.
  const titles: Record<Action, string> = {
    check: t('about.self_check_failed', { message: '' }).trim(),
    copy: t('transcriptions.copy_failed'),
    bundle: t('common.error'),
  };

  // The spread comes last, so what is passed in `props` wins over the defaults set before it.
  const button = (action: Action, icon: ReactNode, label: string, props?: ButtonProps) => (
    <Button disabled={busy} aria-busy={running === action} onClick={() => void run(actions[action], action)} {...props}>
      {running === action ? <Spinner /> : icon}
      {label}
    </Button>
  );
  return (
    <SettingsSection title={t('about.diagnostics')} icon={<Activity />}>
      <div className="flex flex-wrap items-center gap-2 px-4 py-3">
        {button('check', <Activity aria-hidden />, t('about.self_check'), { id: 'self-check' })}
        {button('bundle', <Download aria-hidden />, t('about.save_bundle'), { id: 'save-bundle', variant: 'outline' })}
        {button('copy', <Copy aria-hidden />, t('about.copy_diagnostics'), { variant: 'ghost' })}
      </div>
      {failure?.name && (
        <SettingsActionError asRow title={titles[failure.name]} detail={failure.reason} onDismiss={dismiss} />
      )}
      {report && <SelfCheckList report={report} />}
    </SettingsSection>
  );
}
