import { useTranslation } from '#page/i18n/index.ts';
import { useEngines } from '#page/lib/engines/engines.ts';
import { referenceUsageNote } from '#page/lib/voices/reference-usage.ts';

/** How much of a long clip the engine will use, and how long a short one should be. */
export function ReferenceUsageNote({ durationSeconds }: { durationSeconds: number | null }) {
  const { t } = useTranslation();
  const { activeTts } = useEngines();
  const usage = referenceUsageNote(activeTts, durationSeconds);
  if (!usage) return null;
  return (
    <output className="text-xs text-muted-foreground">
      {usage.kind === 'short'
        ? t('trimmer.length_hint')
        : t(`clone.ref_usage_${usage.kind}`, { seconds: usage.seconds })}
    </output>
  );
}
