/*
 * Renders the lower part of a dialog about licence terms: the scrolling terms with a tick for each
 * model still to be accepted, and the row of buttons below. The acceptance hook owns the ticks,
 * the requests and the errors; the component only shows its state and calls it. As models are
 * accepted, their ticks make way for buttons that withdraw the acceptance, and the button that
 * accepts goes once nothing is pending.
 */
import { CircleAlert } from 'lucide-react';
import { useEffect, useRef, type ReactNode } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { Checkbox } from '#page/components/ui/checkbox.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { platformFamily } from '#page/lib/bridge.ts';
import { cn } from '#page/lib/cn.ts';
import type { AcceptableModel } from './acceptable-model.ts';
import { ModelLicenseIcon } from './licence-icon.tsx';
import { useAcceptance } from './use-acceptance.ts';

interface LicenceAcceptanceFooterProps {
  /**
   * With more than one model here, the buttons that withdraw name theirs, even if only one of them
   * is accepted.
   */
  models: readonly AcceptableModel[];
  /** Once all that were left are accepted. */
  onAccepted?: () => void;
  /**
   * Runs for the close button alone. Accepting doesn't call it, so a caller that wants the dialog
   * gone after that has to see to it in `onAccepted`.
   */
  onClose: () => void;
  /**
   * Locks closing on top of the lock that a running request sets by itself.
   */
  closeDisabled?: boolean;
  /** They were asked for unbidden: whoever closes them puts them off. */
  unbidden?: boolean;
  /** The terms themselves. */
  children: ReactNode;
}

/** Where each system's people look for the button that goes on. Below one another, it always comes first. */
const footerActionsClass = {
  windows: 'sm:flex-row-reverse sm:*:flex-1',
  mac: 'sm:flex-row sm:justify-end sm:[&>:nth-last-child(1_of_[data-withdraw])]:me-auto',
  linux: 'sm:flex-row sm:flex-wrap sm:justify-end',
};

/** The body of every dialog about terms: what they say, a tick for each model, and the buttons, which stay in sight. */
export function LicenceAcceptanceFooter({
  models,
  onAccepted,
  onClose,
  closeDisabled = false,
  unbidden = false,
  children,
}: LicenceAcceptanceFooterProps) {
  const { t } = useTranslation();
  const acceptance = useAcceptance(models, onAccepted);
  // `pending` gives the ticks and the accepting button, `accepted` the withdrawing ones. With
  // three models, two pending and one accepted, there are two ticks, one button to withdraw that
  // names its model, and one that accepts with a count of 2.
  const { pending, accepted, busy, error } = acceptance;
  // The buttons stand in one order in the document: withdraw, close, accept. The classes alone
  // turn it round: accepting comes first on Windows and last on the others, while on macOS the
  // last withdrawing button pushes the rest to the far end.
  const platform = platformFamily();
  const close = useRef<HTMLButtonElement>(null);
  // Also true for an empty list of models, which then shows a plain close button.
  const settled = pending.length === 0;
  // The button that accepts goes with what it has done.
  useEffect(() => {
    // When a focused button is removed, the focus falls to the body. Only then is it moved to the
    // close button, so a focus that stands elsewhere isn't taken away.
    if (settled && document.activeElement === document.body) close.current?.focus();
  }, [settled]);
  // The ticks stick to the bottom of the scrolling region and the buttons stand outside it, so
  // long terms hide neither. Only an explicit `termsLoaded` of false locks a tick; where it is
  // left out, the terms count as loaded. A single pending model gets no line with its icon and
  // name, since the text of its tick names it already.
  return (
    <>
      <div
        data-slot="licence-terms"
        tabIndex={-1}
        role="region"
        aria-label={t('modelLicense.label')}
        className="min-h-0 flex-1 overflow-y-auto -outline-offset-2"
      >
        <div className="px-6 pb-4">{children}</div>
        <div
          aria-live="polite"
          className="sticky bottom-0 grid max-h-[40dvh] gap-3 overflow-y-auto border-t bg-popover px-6 py-3 empty:hidden"
        >
          {pending.length > 0 && <p className="text-xs text-muted-foreground">{t('modelLicense.acceptNotice')}</p>}
          {pending.map((model) => (
            <label key={model.repo_id} className="flex items-start gap-2.5">
              <Checkbox
                className="mt-0.5"
                checked={acceptance.isChecked(model)}
                disabled={busy || model.termsLoaded === false}
                onCheckedChange={(on) => acceptance.check(model, on)}
              />
              <span className="min-w-0 wrap-anywhere">
                {pending.length > 1 && (
                  <span aria-hidden className="flex items-center gap-1.5 font-medium">
                    <ModelLicenseIcon category={model.category} />
                    {model.label}
                  </span>
                )}
                {t('modelLicense.acceptCheckbox', { model: model.label })}
              </span>
            </label>
          ))}
          {error && (
            <p role="alert" className="flex items-start gap-1.5 text-destructive-foreground">
              <CircleAlert aria-hidden className="mt-0.5" />
              {t(error === 'changed' ? 'modelLicense.acceptChanged' : 'modelLicense.acceptFailed')}
            </p>
          )}
        </div>
      </div>
      <div className={cn('flex flex-col-reverse gap-2 px-6 pt-1 pb-5', footerActionsClass[platform])}>
        {accepted.map((model) => (
          <Button
            key={model.repo_id}
            data-withdraw
            variant="outline"
            disabled={busy}
            onClick={() => void acceptance.withdraw(model)}
          >
            <span className="truncate">
              {models.length > 1 ? t('modelLicense.revokeFor', { model: model.label }) : t('modelLicense.revoke')}
            </span>
          </Button>
        ))}
        <Button
          ref={close}
          variant={platform === 'linux' ? 'ghost' : 'outline'}
          disabled={busy || closeDisabled}
          onClick={onClose}
        >
          {t(unbidden && !settled ? 'modelLicense.notNow' : 'common.close')}
        </Button>
        {pending.length > 0 && (
          <Button
            className={cn(platform === 'linux' && 'sm:min-w-28')}
            disabled={!acceptance.ready}
            aria-busy={busy}
            onClick={() => void acceptance.accept()}
          >
            {busy && <Spinner />}
            {pending.length > 1 ? t('modelLicense.acceptAll', { count: pending.length }) : t('modelLicense.accept')}
          </Button>
        )}
      </div>
    </>
  );
}
