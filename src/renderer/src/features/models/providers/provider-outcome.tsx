/*
 * Turns the state of a provider action into short lines of text: loading, an error, a successful
 * check with its latency, or a note that the settings are saved but not in use. The error text
 * comes either from the failed request or, through `checkFailure`, from the kind that a negative
 * check reports.
 */
import type { ReactNode } from 'react';
import { useTranslation, type PlainKey } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import type { ProviderCheck } from '#shared/wire/language-models.ts';

const CHECK_FAILURES: Readonly<Record<string, PlainKey>> = {
  config: 'settings.llmp_err_config',
  auth: 'settings.llmp_err_auth',
  not_found: 'settings.llmp_err_not_found',
  rate_limit: 'settings.llmp_err_rate_limit',
  network: 'settings.llmp_err_network',
};

/**
 * A program has no key field in the form, so its `auth` failure gets a text of its own. A kind
 * without an entry in the table, or none at all, ends in the general error.
 */
function checkFailure(kind: string | undefined, program: boolean): PlainKey {
  if (kind === 'auth' && program) return 'settings.llmp_cli_auth';
  return (kind !== undefined && CHECK_FAILURES[kind]) || 'settings.llmp_err_error';
}

interface ProviderOutcomeProps {
  busy: boolean;
  /** Not an address but a program of this computer. */
  program: boolean;
  /**
   * Suppresses the note that the saved settings are not active.
   */
  inUse: boolean;
  saved?: boolean;
  failure?: PlainKey;
  check?: ProviderCheck;
}

/** What came of the last press, beside the buttons. */
export function ProviderOutcome({ busy, program, inUse, saved, failure, check }: ProviderOutcomeProps) {
  const { t } = useTranslation();
  const ms = check?.latency_ms ?? 0;
  // A failed request takes precedence over a check. A check with `ok` false and kind `network`
  // gives `settings.llmp_err_network`, while one with `ok` true gives no trouble.
  const trouble = failure ?? (check && !check.ok ? checkFailure(check.kind, program) : undefined);
  return (
    <div className="grid min-w-0 flex-[1_1_12rem] justify-items-end text-end text-xs">
      {busy && <Line>{t('common.loading')}</Line>}
      {trouble && (
        <Line role="alert" className="text-destructive-foreground">
          {t(trouble)}
        </Line>
      )}
      {check?.ok && (
        <Line>
          {check.model
            ? t('settings.llmp_test_ok', { model: check.model, ms })
            : t('settings.llmp_test_ok_unnamed', { ms })}
        </Line>
      )}
      {saved && !inUse && !busy && <Line className="text-muted-foreground">{t('settings.llmp_saved_not_active')}</Line>}
    </div>
  );
}

/**
 * Announced politely by default; the error line passes `alert` to interrupt.
 */
const Line = ({ role = 'status', className, children }: { role?: string; className?: string; children: ReactNode }) => (
  <p role={role} className={cn('wrap-anywhere', className)}>
    {children}
  </p>
);
