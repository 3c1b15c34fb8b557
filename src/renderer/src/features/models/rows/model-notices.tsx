/*
 * Draws the foldable notices under a model's row: access that must be granted before a download,
 * and a download that failed. Both read the same `info` and divide the failures between them, so a
 * refusal for lack of access appears in the first and other failures in the second. Each folds its
 * remedies under one announced line by way of `Fold`, with the raw detail in a further disclosure.
 * The remedies act through `ops`, and the notices keep no state themselves.
 */
import { Check, CircleAlert, RefreshCw, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { Disclosure } from '#page/components/disclosure.tsx';
import { ExternalLink } from '#page/components/external-link.tsx';
import { RecoveryButton } from '#page/components/models/recovery-button.tsx';
import { RetryButton } from '#page/components/retry-button.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { Verbatim } from '#page/components/verbatim.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { INSTALL_NEXT_STEP } from '#page/lib/models/install-view.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { usePages } from '#page/lib/pages/use-pages.ts';
import type { CatalogueModel } from '#shared/wire/models.ts';
import type { ModelJobInfo, ModelOps } from './model-ops.ts';

interface NoticeProps {
  model: CatalogueModel;
  ops: ModelOps;
  info: ModelJobInfo;
}

/** What must be done elsewhere before a guarded model can be downloaded. */
export function ModelGatedAccess({ model, ops, info }: NoticeProps) {
  const { t } = useTranslation();
  const { hasPage } = usePages();
  // A refused download brings up the notice even if the catalogue does not mark the model as
  // gated. Once the model is installed there is nothing left to ask for.
  if (model.installed || !(model.gated || info.gatedFailure)) return null;
  // Undefined until access has been checked. This gives three states: no answer reads as required,
  // an answer that is not ready as still required, and a ready one as ready.
  const access = ops.accessStatus[model.repo_id];
  // One repository id at a time, so the spinner appears on the row that is being checked and other
  // rows keep their button.
  const checking = ops.checkingAccess === model.repo_id;
  const ready = access?.ready === true;
  const state = ready ? 'gatedAccessReady' : access ? 'gatedAccessStillRequired' : 'gatedAccessRequired';
  const credentials = '/settings/credentials';
  // The time of failure as key makes a second refusal mount the fold anew, so `defaultOpen` takes
  // effect again even if the person had closed it. The line is an alert after a refusal or a check
  // that was not ready; a gated model nobody has tried yet is announced as a mere status.
  return (
    <Fold
      // Somebody who has just pressed Download sees at once what is missing.
      key={info.gatedFailure ? info.job?.failed_at : undefined}
      defaultOpen={info.gatedFailure}
      role={info.gatedFailure || (access && !ready) ? 'alert' : 'status'}
      label={
        <>
          {ready ? (
            <Check aria-hidden className="text-success" />
          ) : (
            <TriangleAlert aria-hidden className="text-warning-foreground" />
          )}
          {t(`modelMaintenance.${state}`)}
        </>
      }
    >
      <div className="flex flex-wrap items-center gap-2 pt-2">
        <ExternalLink href={model.access_url}>{t('modelMaintenance.requestModelAccess')}</ExternalLink>
        <ExternalLink href={model.prerequisite_access_url}>{t('modelMaintenance.acceptDependencyTerms')}</ExternalLink>
        {model.requires_hf_token && hasPage(credentials) && (
          <Button variant="outline" size="sm" render={<PageLink to={credentials} />}>
            {t('modelMaintenance.addHfToken')}
          </Button>
        )}
        <Button variant="outline" size="sm" disabled={checking} onClick={() => void ops.checkAccess(model)}>
          {checking ? <Spinner /> : ready ? <Check aria-hidden /> : <RefreshCw aria-hidden />}
          {t('modelMaintenance.checkAccess')}
        </Button>
        {info.gatedFailure && (
          <RetryButton
            size="sm"
            variant="default"
            until={info.retryAt}
            disabled={ops.pending !== null}
            onClick={() => void ops.install(model.repo_id)}
          />
        )}
      </div>
      {info.gatedFailure && <WholeFailure>{info.view?.detail}</WholeFailure>}
    </Fold>
  );
}

/** Why a download failed and what helps. */
export function ModelFailure({ model, ops, info }: NoticeProps) {
  const { t } = useTranslation();
  const { view, recovery } = info;
  // Access refusals are left to `ModelGatedAccess`, which has the fitting remedies; showing them
  // here too would tell the same failure twice.
  if (!info.failed || info.gatedFailure || !view) return null;
  // A recognised problem yields its next step, otherwise the given reason counts, and the general
  // text is the last resort. The detail below is shown only where it differs: if reason and detail
  // are both `disk full`, with no recognised problem, the words appear once.
  const advice = view.problem ? t(INSTALL_NEXT_STEP[view.problem]) : (view.reason ?? t('modelMaintenance.failed'));
  return (
    <Fold
      role="status"
      label={
        <span className="flex items-center gap-1 text-destructive-foreground">
          <CircleAlert aria-hidden />
          {t('modelInstall.failed')}
        </span>
      }
    >
      <p role="alert" className="pt-1 text-destructive-foreground wrap-anywhere">
        {advice}
      </p>
      {view.detail !== advice && <WholeFailure>{view.detail}</WholeFailure>}
      <div className="flex flex-wrap items-center gap-2 pt-2">
        <RetryButton
          size="sm"
          until={info.retryAt}
          disabled={ops.pending !== null}
          onClick={() => void ops.install(model.repo_id)}
        />
        <RecoveryButton size="sm" recovery={recovery} />
        <Button variant="ghost" size="sm" onClick={() => ops.dismiss(model.repo_id)}>
          {t('common.dismiss')}
        </Button>
      </div>
    </Fold>
  );
}

interface FoldProps {
  /** How urgently its line is announced. */
  role: 'status' | 'alert';
  label: ReactNode;
  /**
   * Left undefined by `ModelFailure`, which leaves the choice to `Disclosure`.
   */
  defaultOpen?: boolean;
  children: ReactNode;
}

/** One line below a row, which unfolds to what can be done. */
const Fold = ({ role, label, defaultOpen, children }: FoldProps) => (
  <Disclosure
    defaultOpen={defaultOpen}
    size="xs"
    label={label}
    row={(line) => (
      <div role={role} className="mt-1 *:flush-start">
        {line}
      </div>
    )}
    className="ps-5"
  >
    {children}
  </Disclosure>
);

function WholeFailure({ children }: { children: ReactNode }) {
  const { t } = useTranslation();
  // A failure without detail gets no disclosure, which would otherwise unfold to nothing.
  if (!children) return null;
  return (
    <Disclosure size="xs" label={t('common.details')}>
      <Verbatim className="mt-1">{children}</Verbatim>
    </Disclosure>
  );
}
