/*
 * Lets the user start a check of the machine and lists each finding with an icon, a colour and a
 * spoken verdict. The button refetches the query, whose result fills the list; the time of that
 * result tells a separate hook that a new check has ended and should be read out. List and
 * announcement judge a check through the same function, so what is seen and what is heard agree.
 */
import { CircleCheck, CircleX, ClipboardCheck, TriangleAlert } from 'lucide-react';
import { useEffect, useEffectEvent, useRef } from 'react';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { RetryButton } from '#page/components/retry-button.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { announce } from '#page/lib/announce.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { usePreflight } from '#page/lib/machine/preflight.ts';
import type { PreflightCheck } from '#shared/wire/machine.ts';
import { useCheckOutcome } from './use-check-outcome.ts';

/**
 * The keys double as the verdict names that the announcement counts.
 */
const VERDICTS = {
  pass: { Icon: CircleCheck, tone: 'text-success', word: 'about.self_check_ok' },
  warn: { Icon: TriangleAlert, tone: 'text-warning-foreground', word: 'about.self_check_warn' },
  fail: { Icon: CircleX, tone: 'text-destructive-foreground', word: 'about.self_check_fail' },
} as const;

/**
 * Any status other than 'pass' or 'warn' is treated as a failure, so an unfamiliar value shows up
 * instead of breaking the lookup.
 */
const verdictOf = ({ status }: PreflightCheck) => VERDICTS[status === 'pass' || status === 'warn' ? status : 'fail'];

/** Checks on demand whether the machine has what the work needs. */
export function SystemPreflight() {
  const { t } = useTranslation();
  const { data, dataUpdatedAt, error, isError, isFetching, refetch } = usePreflight();
  const checks = data?.checks ?? [];
  useOutcomeToldOnce(checks, dataUpdatedAt);
  // A running check comes first, because earlier data may still be there during a recheck and
  // would otherwise choose 'setup.recheck'.
  const label = isFetching ? 'setup.probing' : data ? 'setup.recheck' : 'setup.system_check_now';
  return (
    <SettingsSection title={t('setup.system_preflight')} icon={<ClipboardCheck />}>
      <SettingsRow
        id="system-preflight-check"
        title={t('setup.system_check_of')}
        description={t('setup.system_check_desc')}
      >
        <Button variant="outline" disabled={isFetching} aria-busy={isFetching} onClick={() => void refetch()}>
          {isFetching && <Spinner />}
          {t(label)}
        </Button>
      </SettingsRow>
      {isError && !isFetching && (
        <Callout asRow tone="error" title={describeError(error)} actions={<RetryButton onClick={refetch} />} />
      )}
      {/* What an earlier check found says nothing about a machine that no longer answers. */}
      {!isError && checks.length > 0 && (
        <ul className="grid gap-3 px-4 py-3">
          {checks.map((check) => (
            <CheckItem key={check.id} check={check} />
          ))}
        </ul>
      )}
    </SettingsSection>
  );
}

/** Reads out what a check has found when it ends, but not what an earlier one had. */
function useOutcomeToldOnce(checks: readonly PreflightCheck[], endedAt: number) {
  const outcome = useCheckOutcome();
  // Starts with the time of the result already there at mounting. If that is 5000, the first
  // effect finds no difference and stays silent; a recheck that ends at 9000 is told.
  const toldAt = useRef(endedAt);
  // An effect event sees the latest checks and translation without making them dependencies. The
  // fallback `[]` is a new array in each render, and as a dependency it would run the effect each
  // time.
  const tell = useEffectEvent(() => {
    const count = (verdict: keyof typeof VERDICTS) =>
      checks.filter((check) => verdictOf(check) === VERDICTS[verdict]).length;
    // An empty result is passed over, since with zero warnings and failures it would be announced
    // as healthy.
    if (checks.length > 0) announce(outcome({ warnings: count('warn'), failures: count('fail') }));
  });
  useEffect(() => {
    if (toldAt.current === endedAt) return;
    // Noted before telling, so that a repeated run of the effect for the same result says nothing.
    toldAt.current = endedAt;
    tell();
  }, [endedAt]);
}

function CheckItem({ check }: { check: PreflightCheck }) {
  const { t } = useTranslation();
  const { Icon, tone, word } = verdictOf(check);
  // The 'arch' check takes its three texts from the translations; the others show the texts that
  // came with the check.
  const { label, detail, fix } =
    check.id === 'arch'
      ? { label: t('setup.check_arch_label'), detail: t('setup.check_arch_detail'), fix: t('setup.check_arch_fix') }
      : check;
  return (
    <li className="flex gap-2.5">
      <Icon aria-hidden className={`mt-0.5 size-4 ${tone}`} />
      <div className="min-w-0 wrap-anywhere">
        <h3 className="font-medium">
          {label}
          <span className="sr-only">{`: ${t(word)}`}</span>
        </h3>
        {detail && <p className="text-xs text-muted-foreground">{detail}</p>}
        {fix && <p className="text-xs">{fix}</p>}
      </div>
    </li>
  );
}
