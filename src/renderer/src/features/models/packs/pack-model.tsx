import { joinFactsInLines } from '#page/i18n/joined.ts';
import { CircleCheck, CircleDashed } from 'lucide-react';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { fmtGb } from '#page/lib/format/bytes.ts';
import { familyIcons } from '#page/lib/models/families.ts';
import { packModelFamily } from '#page/lib/models/packs.ts';
import type { CatalogueModel } from '#shared/wire/models.ts';

interface PackModelProps {
  model: CatalogueModel;
  /** Also says in words what it is for. */
  compact: boolean;
  downloading: boolean;
}

export function PackModel({ model, compact, downloading }: PackModelProps) {
  const { t } = useTranslation();
  const family = packModelFamily(model);
  const Icon = familyIcons[family];
  const facts = [
    compact && t(`sidebarTools.${family}`),
    t(model.installed ? 'modelMaintenance.installed' : 'modelMaintenance.notInstalled'),
    // What is a part of the program takes no space of its own.
    model.size_gb && fmtGb(model.size_gb),
    // Whoever is paid for their work must not learn it only from the terms.
    model.license_info?.license_category === 'noncommercial' && t('modelLicense.shortNoncommercial'),
  ];
  return (
    <li className="flex items-center gap-3">
      <Icon aria-hidden className="shrink-0 text-icon-muted" />
      <div className="min-w-0 flex-1">
        <p className="truncate" title={model.label}>
          {model.label}
        </p>
        <p className="text-xs text-balance text-muted-foreground tabular-nums">{joinFactsInLines(facts)}</p>
      </div>
      {downloading ? (
        <Spinner className="text-icon-muted" />
      ) : model.installed ? (
        <CircleCheck aria-hidden className="text-success" />
      ) : (
        <CircleDashed aria-hidden className="text-icon-muted" />
      )}
    </li>
  );
}
