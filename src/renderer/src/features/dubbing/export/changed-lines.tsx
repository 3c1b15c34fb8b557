import { RefreshCw } from 'lucide-react';
import { FieldWarning } from '#page/components/settings/field-warning.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useTtsReadiness } from '#page/lib/engines/tts-readiness.ts';
import { useIncrementalPlan } from '../view/incremental-plan.ts';
import { generateTargets } from '../page/work/commands.ts';
import type { Translator } from '../page/work/translator.ts';

/** An export has the speech as it was made last: says so where lines have changed since. */
export function ChangedLines({ translator, disabled }: { translator: Translator; disabled: boolean }) {
  const { t } = useTranslation();
  const silent = useTtsReadiness() !== null;
  const plan = useIncrementalPlan(translator.code);
  const count = plan ? plan.stale.length + plan.removed : 0;
  if (!plan || count === 0) return null;
  return (
    <div className="grid gap-2">
      <FieldWarning>{t('dub.segments_changed', { count })}</FieldWarning>
      <Button
        variant="outline"
        disabled={disabled || silent}
        onClick={() => void generateTargets(translator, plan.stale)}
      >
        <RefreshCw aria-hidden />
        {t('dub.regen_changed', { count })}
      </Button>
    </div>
  );
}
