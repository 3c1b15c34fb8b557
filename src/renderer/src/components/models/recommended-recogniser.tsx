import { joinFacts } from '#page/i18n/joined.ts';
import { useTranslation } from '#page/i18n/index.ts';
import { fmtGb } from '#page/lib/format/bytes.ts';
import { familyModels, useModelCatalogue } from '#page/lib/models/catalogue.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';

/** Names the speech-to-text model to begin with, and what its download takes, before anybody goes to get it. */
export function RecommendedRecogniser() {
  const { t } = useTranslation();
  const { hasPage } = usePages();
  const { data } = useModelCatalogue();
  const model = familyModels(data?.models, 'asr').find(({ curated, installed }) => curated && !installed);
  // On another device nobody can get it.
  if (!model || !hasPage('/settings/models/asr')) return null;
  const { label, size_gb: size } = model;
  return (
    <span className="block text-xs text-muted-foreground">
      {joinFacts([t('firstrun.chip_recommended'), label, size !== undefined && fmtGb(size)])}
    </span>
  );
}
