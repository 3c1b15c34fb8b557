/*
 * Shows the terms of one model together with those of the models it depends on, over a footer that
 * accepts or withdraws them. What the catalogue says is shown first and gives way to the details
 * once they load. The installation review lives here too and is passed into the view as its last
 * part. While a commit runs, the dialog can't be closed.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { useQueries } from '@tanstack/react-query';
import { useState } from 'react';
import { Dialog, DialogDescription, DialogHeader, DialogTitle } from '#page/components/ui/dialog.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { modelLicenceQuery, useModelLicenceDetails } from '#page/lib/models/licence-details.ts';
import type { CatalogueModel } from '#shared/wire/models.ts';
import type { LicenceAcceptance, LicenceInfo } from '#shared/wire/model-terms.ts';
import { toAcceptable } from './acceptable-model.ts';
import { LicenceAcceptanceFooter } from './acceptance-footer.tsx';
import { LicenceDialogContent } from './licence-dialog.tsx';
import { LicenceSection } from './licence-section.tsx';
import { LicenceTerms, TermsFailed } from './licence-terms.tsx';
import { ModelLicenceView } from './licence-view.tsx';
import { useReviewedInstall } from './use-reviewed-install.ts';
import { VerifiedInstall } from './verified-install.tsx';

/** A model and what the catalogue says of its terms. */
export interface LicensedModel {
  repoId: string;
  label: string;
  info?: LicenceInfo | undefined;
  acceptance?: LicenceAcceptance | undefined;
  /** The terms of the models that this one needs. */
  dependencies?: readonly LicenceAcceptance[] | undefined;
  /** False where nothing could be reviewed: it never runs here, or is a part of the program. */
  installs?: boolean;
}

/**
 * Only an explicit false counts as unsupported. A required model without a size doesn't install:
 * required with size_gb 0 or none gives false, required with size_gb 2 gives true.
 */
export const licenceOf = (model: CatalogueModel): LicensedModel => ({
  repoId: model.repo_id,
  label: model.label,
  info: model.license_info,
  acceptance: model.license_acceptance,
  dependencies: model.license_dependencies,
  installs: model.supported !== false && !(model.required && !model.size_gb),
});

interface ModelLicenseDialogProps extends LicensedModel {
  open: boolean;
  onClose: () => void;
}

/** The terms of a model and of what it needs, to be read and accepted. Costs nothing until it is first opened. */
export function ModelLicenseDialog(props: ModelLicenseDialogProps) {
  // Never goes back to false, so after the first opening the dialog stays mounted and can fade out
  // when it closes.
  const [used, setUsed] = useState(false);
  // Set while rendering, so the first opening needs no extra effect; the test on used keeps it
  // from repeating.
  if (props.open && !used) setUsed(true);
  return used && <OpenedDialog {...props} />;
}

const NONE: readonly LicenceAcceptance[] = [];

function OpenedDialog({
  repoId,
  label,
  info,
  acceptance,
  dependencies = NONE,
  installs = true,
  open,
  onClose,
}: ModelLicenseDialogProps) {
  const { t } = useTranslation();
  const own = useModelLicenceDetails(repoId, open);
  // One query for each dependency, in the same order, since others[index] is matched to
  // dependencies[index] below. They are fetched only while the dialog is open.
  const others = useQueries({
    queries: dependencies.map(({ repo_id }) => ({ ...modelLicenceQuery(repo_id), enabled: open })),
  });
  // The digest is the catalogue's and not that of the loaded details. It is part of the review's
  // subject, so a change of it starts the review afresh.
  const review = useReviewedInstall({ repoId, registryDigest: info?.registry_digest, open });
  const committing = review.busy === 'commit';
  // The loaded acceptance is preferred, so the footer follows a refresh of the details and not
  // only one of the catalogue.
  const known = own.data?.acceptance ?? acceptance;
  // Nobody is asked to agree to what then does nothing; what was agreed to can still be withdrawn.
  const current = installs || known?.accepted ? known : undefined;

  const close = () => {
    // The review is tied to the open dialog: closing changes its subject, and the outcome of a
    // running commit would then be dropped without a toast. So closing waits.
    if (!committing) onClose();
  };
  // The view and the footer both get the acceptance chosen above, so neither shows one that the
  // other hides. A dependency also carries termsLoaded, because its terms can't be accepted until
  // they have been fetched.
  return (
    <Dialog open={open} onOpenChange={(next) => !next && close()}>
      <LicenceDialogContent className="sm:max-w-[42rem]">
        <DialogHeader className="px-6">
          <DialogTitle>{joinFacts([t('modelLicense.label'), label])}</DialogTitle>
          <DialogDescription className="font-mono text-xs wrap-anywhere">{repoId}</DialogDescription>
        </DialogHeader>
        <LicenceAcceptanceFooter
          models={[
            ...(current ? [toAcceptable(label, current)] : []),
            ...dependencies.map((terms, index) => ({
              ...toAcceptable(terms.repo_id, terms),
              termsLoaded: others[index]!.isSuccess,
            })),
          ]}
          onClose={close}
          closeDisabled={committing}
        >
          <ModelLicenceView
            details={own.data && { ...own.data, acceptance: current }}
            infoFallback={info}
            extra={installs && <VerifiedInstall repoId={repoId} info={own.data?.info ?? info} review={review} />}
          />
          {own.isError && <TermsFailed />}
          {dependencies.map(({ repo_id }, index) => (
            <LicenceSection key={repo_id} title={repo_id}>
              <LicenceTerms query={others[index]!} />
            </LicenceSection>
          ))}
        </LicenceAcceptanceFooter>
      </LicenceDialogContent>
    </Dialog>
  );
}
