/*
 * Warns that lines of one exported language no longer match the speech made for them, and offers
 * to speak them anew. The incremental plan for that language decides it: without a plan, or with
 * nothing changed in it, nothing is rendered.
 */
import { RefreshCw } from 'lucide-react';
import { FieldWarning } from '#page/components/settings/field-warning.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { joinFacts } from '#page/i18n/joined.ts';
import { useTtsReadiness } from '#page/lib/engines/tts-readiness.ts';
import { languageEntry } from '#page/lib/languages/name-languages.ts';
import { speakAnew } from '../page/work/commands.ts';
import { useTargetCode } from '../page/work/targets.ts';
import { useIncrementalPlan } from '../view/incremental-plan.ts';

interface ChangedLinesProps {
  /** Of a language that is exported, whichever shows. */
  code: string;
  disabled: boolean;
}

/** An export has the speech as it was made last: says so where lines have changed since. */
export function ChangedLines({ code, disabled }: ChangedLinesProps) {
  const { t, i18n } = useTranslation();
  const silent = useTtsReadiness() !== null;
  const isShown = useTargetCode() === code;
  const plan = useIncrementalPlan(code);
  // Removed lines count too: 3 stale and 1 removed give 4 in both texts, while only the 3 stale
  // ones go to speakAnew.
  const count = plan ? plan.stale.length + plan.removed : 0;
  if (!plan || count === 0) return null;
  // The language is named only when another one is on show.
  const language = isShown ? undefined : languageEntry(code, i18n.language);
  return (
    <div className="grid gap-2">
      <FieldWarning>{joinFacts([language, t('dub.segments_changed', { count })])}</FieldWarning>
      <Button variant="outline" disabled={disabled || silent} onClick={() => void speakAnew(code, plan.stale)}>
        <RefreshCw aria-hidden />
        {t('dub.regen_changed', { count })}
      </Button>
    </div>
  );
}
