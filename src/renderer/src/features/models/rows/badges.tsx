/*
 * Provides the small marks shown beside a model's name and elsewhere in its row. `StatusBadge`
 * turns a tone into classes and carries the rest; the ready-made badges add a translated word to
 * it, and `ModelBadges` puts them in order with the licence.
 */
import { Check } from 'lucide-react';
import type { ComponentProps } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import type { CatalogueModel } from '#shared/wire/models.ts';
import { licenceOf } from '../terms/model-license-dialog.tsx';
import { ModelLicense } from '../terms/model-license.tsx';

/**
 * The keys are also the permitted values of `tone`, so a new entry here widens the prop. In
 * `installed` the success colour reaches only an svg that is a direct child, not the word.
 */
const TONES = {
  active: 'font-medium text-foreground',
  recommended: 'text-muted-foreground',
  installed: 'text-muted-foreground [&>svg]:text-success',
  warning: 'text-warning-foreground',
  muted: 'text-muted-foreground',
};

/** A mark of a row: a word, most often with an icon. */
export function StatusBadge({ tone, className, ...props }: ComponentProps<'span'> & { tone: keyof typeof TONES }) {
  // The remaining props come last, so a caller's `title` and children pass through, and a `data-`
  // attribute of the same name would replace the one set here.
  return (
    <span
      data-slot="status-badge"
      data-tone={tone}
      className={cn(
        'inline-flex shrink-0 items-center gap-1 text-xs font-normal whitespace-nowrap [&>svg]:size-3.5',
        TONES[tone],
        className,
      )}
      {...props}
    />
  );
}

export function ActiveBadge() {
  const { t } = useTranslation();
  return (
    <StatusBadge tone="active">
      <Check aria-hidden />
      {t('modelSettings.selected')}
    </StatusBadge>
  );
}

export function RecommendedBadge() {
  const { t } = useTranslation();
  return (
    <StatusBadge tone="recommended" title={t('firstrun.chip_recommended_title')}>
      {t('firstrun.chip_recommended')}
    </StatusBadge>
  );
}

export const ModelBadges = ({ model, active }: { model: CatalogueModel; active: boolean }) => (
  <>
    {active && <ActiveBadge />}
    {model.curated && <RecommendedBadge />}
    <ModelLicense {...licenceOf(model)} />
  </>
);
