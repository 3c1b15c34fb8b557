import { TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '#page/components/ui/dialog.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { modelLicenseCategoryKey, modelLicenseShortKey } from '#page/lib/model-licence.ts';
import type { CatalogueModel } from '#page/lib/models/catalogue.ts';
import type { LicenceAcceptance, LicenceInfo } from '#page/lib/models/licence-details.ts';
import { ModelLicenseIcon } from './licence-icon.tsx';

export interface ModelLicenseProps {
  repoId: string;
  label: string;
  info?: LicenceInfo | undefined;
  acceptance?: LicenceAcceptance | undefined;
  /** The terms of the models that this one needs. */
  dependencies?: readonly LicenceAcceptance[] | undefined;
}

export const licenceOf = (model: CatalogueModel): ModelLicenseProps => ({
  repoId: model.repo_id,
  label: model.label,
  info: model.license_info,
  acceptance: model.license_acceptance,
  dependencies: model.license_dependencies,
});

/** What a model may be used for, in a word that opens its terms; with `needed` it asks for their acceptance. */
export function ModelLicense({ needed = false, ...licence }: ModelLicenseProps & { needed?: boolean }) {
  const { t } = useTranslation();
  const [open, setOpen] = useState(false);
  const { repoId, label, info } = licence;
  const summary = [
    info?.license ?? t('common.unknown'),
    t(modelLicenseCategoryKey(info?.license_category)),
    t(info?.review_status === 'cleared' ? 'modelLicense.reviewed' : 'modelLicense.notReviewed'),
  ].join(' · ');
  return (
    <>
      {needed ? (
        <Button
          size="xs"
          className="h-5 rounded-full bg-warning-surface text-warning-foreground"
          onClick={() => setOpen(true)}
        >
          <TriangleAlert aria-hidden />
          {t('modelLicense.acceptNeeded')}
        </Button>
      ) : (
        <Button
          variant="ghost"
          size="xs"
          className="-ms-1 font-normal text-muted-foreground [--pad:0.25rem]"
          title={summary}
          aria-label={`${t('modelLicense.label')}: ${summary}; ${label}`}
          onClick={() => setOpen(true)}
        >
          <ModelLicenseIcon category={info?.license_category} className="size-3.5" />
          <span aria-hidden>{t(modelLicenseShortKey(info?.license_category))}</span>
        </Button>
      )}
      <Dialog open={open} onOpenChange={(next) => setOpen(next)}>
        <DialogContent>
          <DialogHeader>
            <DialogTitle>{`${t('modelLicense.label')} · ${label}`}</DialogTitle>
            <DialogDescription>{repoId}</DialogDescription>
          </DialogHeader>
        </DialogContent>
      </Dialog>
    </>
  );
}
