/*
 * A small button that names a model's licence category and opens the dialog with its terms. It
 * keeps only whether that dialog is open; the model itself is passed on unchanged. The full
 * summary is in the tooltip and the accessible name, since the visible text is a single short
 * word.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { useState } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { modelLicenseCategoryKey, modelLicenseShortKey } from '#page/lib/models/model-licence.ts';
import { useModelLicenceDetails } from '#page/lib/models/licence-details.ts';
import { ModelLicenseIcon } from './licence-icon.tsx';
import { ModelLicenseDialog, type LicensedModel } from './model-license-dialog.tsx';

/** What a model may be used for, in a word that opens its terms. */
export function ModelLicense(model: LicensedModel) {
  const { t } = useTranslation();
  const [open, setOpen] = useState(false);
  // Details take precedence over the catalogue's info, so the button agrees with what the dialog
  // shows once they are loaded.
  const info = useModelLicenceDetails(model.repoId, false).data?.info ?? model.info;
  // Each of the three parts has words for an absent value, so the summary has no gaps even without
  // any info.
  const summary = joinFacts([
    info?.license || t('common.unknown'),
    t(modelLicenseCategoryKey(info?.license_category)),
    t(info?.review_status === 'cleared' ? 'modelLicense.reviewed' : 'modelLicense.notReviewed'),
  ]);
  return (
    <>
      <Button
        variant="ghost"
        size="xs"
        className="flush-start flush-end h-5 font-normal text-muted-foreground [--pad:0.25rem] hover:text-foreground"
        title={summary}
        aria-label={`${t('modelLicense.label')}: ${summary}; ${model.label}`}
        onClick={() => setOpen(true)}
      >
        <ModelLicenseIcon category={info?.license_category} className="size-3.5" />
        <span aria-hidden>{t(modelLicenseShortKey(info?.license_category))}</span>
      </Button>
      <ModelLicenseDialog {...model} open={open} onClose={() => setOpen(false)} />
    </>
  );
}
