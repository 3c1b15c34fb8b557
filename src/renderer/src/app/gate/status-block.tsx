/*
 * Draws the head of the gate: a sign, the heading and the paragraphs that explain the state. The
 * view has already sorted the status into flags, a cause, a code and hints; here it is decided
 * which of them appear together. Signs exclude one another, while most paragraphs have conditions
 * of their own, and a concrete problem takes the place of the general texts.
 */
import { Download, TriangleAlert } from 'lucide-react';
import { ExternalLink } from '#page/components/external-link.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { guideUrl } from '#page/lib/failure/docs-links.ts';
import { failureDocsAnchor } from '#shared/utils/install-failure.ts';
import type { BackendStatus } from '#shared/wire/backend.ts';
import { GateHeadline } from './gate-headline.tsx';
import { gateProblem, type GateView } from './gate-view.ts';
import { setupConnectionError } from './setup/setup-trouble.ts';
import { BackendStatusPill } from './status-pill.tsx';
import { useFailureRepeats } from './use-failure-repeats.ts';

interface StatusBlockProps {
  status: BackendStatus;
  view: GateView;
  heading: string;
  seconds: number;
  /**
   * Makes the pill say 'recovering' instead of 'starting' and leaves out the first-run hint.
   */
  returning: boolean;
}

/** What happened, why, and what to do, in this order. */
export function StatusBlock({ status, view, heading, seconds, returning }: StatusBlockProps) {
  const { t } = useTranslation();
  const { setup, installing, failed, running, blocked, code, cause, hints } = view;
  const repeats = useFailureRepeats(failed, status.message);
  // May be the host's message word for word or another text. The comparison below finds out which,
  // and marks only the former as English.
  const problem = gateProblem(t, status, view);
  // An unclassified failure has no section to link to, so it gets neither the link nor the code.
  const known = code && code !== 'UNCLASSIFIED';
  // Setup and installing come first, so a setup that failed still shows the download sign and no
  // pill. After that, a failure gets the triangle and the pill, a running start the pill alone,
  // and anything else the spinner. That spinner is the only sign there, hence it is labelled and
  // not hidden from screen readers.
  const sign =
    setup || installing ? (
      <Download aria-hidden className="size-5 text-icon-muted" />
    ) : (
      <>
        {failed && <TriangleAlert aria-hidden className="size-5 text-destructive-foreground" />}
        {failed || running ? (
          <BackendStatusPill
            state={failed ? 'failed' : returning ? 'recovering' : 'starting'}
            seconds={seconds}
            repeats={repeats}
          />
        ) : (
          <Spinner aria-hidden={false} aria-label={t('common.loading')} className="size-5" />
        )}
      </>
    );
  // A blocked setup without a problem shows the text for its block and not the setup hint; with a
  // problem, both give way to it. The connection error appears only if no cause was found, and the
  // Smart App Control warning only if the status has no failure.
  return (
    <GateHeadline sign={sign} heading={heading} failed={failed} news={failed || returning}>
      {problem && (
        <p
          // Known words of the host, by which failures are recognised.
          lang={problem === status.message ? 'en' : undefined}
          dir="auto"
          className={cn(
            'max-h-40 overflow-y-auto text-page-start wrap-anywhere whitespace-pre-wrap',
            setup ? 'text-destructive-foreground' : 'text-muted-foreground',
          )}
        >
          {problem}
        </p>
      )}
      {!problem && setup && !blocked && <p className="text-muted-foreground">{t('backend.setup_hint')}</p>}
      {blocked && !problem && <p className="text-muted-foreground">{t(`backend.setup_${blocked}`)}</p>}
      {running && !returning && <p className="text-muted-foreground">{t('backend.first_run_hint')}</p>}
      {cause && <p className="text-base font-medium">{t(`backend.cause_${cause}`)}</p>}
      {hints.map((hint) => (
        <p key={hint} className="text-muted-foreground">
          {t(hint)}
        </p>
      ))}
      {!cause && setupConnectionError(status) && <p role="alert">{t('setupHelp.connection_error')}</p>}
      {known && (
        <p className="flex flex-wrap items-center gap-2 text-xs">
          <ExternalLink
            href={guideUrl('troubleshooting', failureDocsAnchor(code))}
            variant="link"
            showIcon={false}
            className="text-xs"
          >
            {t('backend.fix_docs')}
          </ExternalLink>
          <code dir="ltr" className="rounded-sm bg-muted px-1.5 py-0.5 font-mono text-muted-foreground">
            {code}
          </code>
        </p>
      )}
      {setup && status.smartAppControlWarning && !status.failure && (
        <p className="text-warning-foreground">{t('backend.setup_smart_app_control')}</p>
      )}
    </GateHeadline>
  );
}
