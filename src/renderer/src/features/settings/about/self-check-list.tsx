/*
 * Shows a self-check report as one summary line followed by a row for each check. The counts for
 * the summary and the status of a row both come from the shared report helpers, so this code only
 * maps them to signs, wording and links. A row whose check is not ok may end in a link to the
 * settings page listed for its id.
 */
import { ArrowRight, CircleCheck, CircleX, TriangleAlert } from 'lucide-react';
import { useCheckOutcome } from '#page/components/machine/use-check-outcome.ts';
import { buttonVariants } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { SettingsAddress } from '#page/lib/pages/addresses.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { checkStatus, summarizeChecks } from '#shared/utils/self-check-report.ts';
import type { SelfCheck, SelfCheckReport } from '#shared/wire/system-info.ts';

/** Where the cause of each finding can be mended. */
const FIX_ROUTES: Readonly<Record<string, SettingsAddress>> = {
  ffmpeg: '/settings/media',
  hf_token: '/settings/credentials',
  disk: '/settings/storage',
  data_dir: '/settings/storage',
  engines: '/settings/models',
  gpu_routing: '/settings/performance',
  device: '/settings/performance',
  ram: '/settings/performance',
  deep_synth: '/settings/logs',
};

/**
 * Keyed by check status. The summary line picks only between ok and warn; the fail sign appears on
 * single rows.
 */
const SIGNS = {
  ok: <CircleCheck aria-hidden className="mt-0.5 text-success" />,
  warn: <TriangleAlert aria-hidden className="mt-0.5 text-warning-foreground" />,
  fail: <CircleX aria-hidden className="mt-0.5 text-destructive-foreground" />,
};

/** What the backend has found out about itself. */
export function SelfCheckList({ report: { checks } }: { report: SelfCheckReport }) {
  const outcome = useCheckOutcome();
  // With 6 passed, 1 warning and 1 failure among 8 checks, the summary reads 6 / 8 and carries the
  // warning sign, since 1 + 1 is above zero.
  const { passed, warnings, failures } = summarizeChecks(checks);
  return (
    <>
      <output className="flex items-start gap-2.5 px-4 py-3">
        {failures + warnings > 0 ? SIGNS.warn : SIGNS.ok}
        <span className="flex-1 font-medium">{outcome({ warnings, failures })}</span>
        <bdi className="text-muted-foreground tabular-nums">
          {passed} / {checks.length}
        </bdi>
      </output>
      <ul className="divide-y">
        {checks.map((check) => (
          <Finding key={check.id} check={check} />
        ))}
      </ul>
    </>
  );
}

function Finding({ check }: { check: SelfCheck }) {
  const { id, label, detail, hint } = check;
  // Worked out once, because the sign, the translated status word and the link must agree.
  const status = checkStatus(check);
  const { t } = useTranslation();
  const { hasPage } = usePages();
  // An id without a route gives undefined here, whatever the record's type says, so the link is
  // drawn only after a test of the value and of hasPage. A disk check with a warning leads to the
  // storage page; the same check when ok offers no link.
  const fix = status === 'ok' ? undefined : FIX_ROUTES[id];
  return (
    <li className="flex items-start gap-2.5 px-4 py-2.5">
      {SIGNS[status]}
      <div className="min-w-0 flex-1 wrap-anywhere">
        <h3 className="font-medium">
          <bdi>{label}</bdi>
          <span className="ms-2 text-xs font-normal text-muted-foreground">{t(`about.self_check_${status}`)}</span>
        </h3>
        <p dir="auto" className="text-xs text-page-start text-muted-foreground">
          {detail}
        </p>
        {hint && (
          <p dir="auto" className="text-xs text-page-start">
            {hint}
          </p>
        )}
      </div>
      {fix && hasPage(fix) && (
        <PageLink to={fix} className={buttonVariants({ variant: 'ghost', size: 'sm' })}>
          {t('common.open')}
          <ArrowRight aria-hidden className="turns" />
        </PageLink>
      )}
    </li>
  );
}
