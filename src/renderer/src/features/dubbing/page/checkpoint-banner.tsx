import { ArrowRight, CircleCheck, Languages, Mic, Sparkles, TriangleAlert, X } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useDubLocked } from '#page/lib/dubbing/dub-lock.ts';
import { useDub } from '#page/lib/dubbing/dub-session.ts';
import { useTtsReadiness } from '#page/lib/engines/tts-readiness.ts';
import { useReviewMode } from '#page/lib/review-mode.ts';
import { useLineFacts } from '../view/line-facts.ts';
import { generateTargets, translateTargets } from './work/commands.ts';
import type { Translator } from './work/translator.ts';

const STAGES = {
  asr: { icon: Mic, next: Languages },
  translate: { icon: Languages, next: Sparkles },
  done: { icon: CircleCheck, next: null },
} as const;
const UNFINISHED = { icon: TriangleAlert, next: null };

/** Between two long steps: what can be looked over now, and the next one. */
export function CheckpointBanner({ translator }: { translator: Translator }) {
  const { t } = useTranslation();
  const { code, ready } = translator;
  const reviewing = useReviewMode() === 'on';
  const locked = useDubLocked();
  const speechMissing = useTtsReadiness() !== null;
  const phase = useDub((session) => session.phase);
  const jobId = useDub((session) => session.jobId);
  const tooLong = useDub(({ segments }) => segments.filter((line) => line.fit_status?.status === 'overflows').length);
  const facts = useLineFacts(code);
  const [dismissed, setDismissed] = useState<readonly string[]>([]);

  const editing = facts.translated > 0 ? 'translate' : 'asr';
  const stage = phase === 'done' ? 'done' : phase === 'editing' ? editing : null;
  const id = `${jobId ?? 'draft'}:${stage}`;
  if (!reviewing || !stage || facts.count === 0 || dismissed.includes(id)) return null;

  const missing = stage === 'translate' ? facts.untranslated : 0;
  const { icon: Icon, next: Next } = missing > 0 ? UNFINISHED : STAGES[stage];
  const impossible = locked || !code || (stage === 'asr' ? !ready : speechMissing);
  const goOn = () => void (stage === 'asr' ? translateTargets(translator) : generateTargets(translator));
  const hint = t(`checkpoint.${stage}_hint`);
  return (
    <div
      role="status"
      title={hint}
      className="flex min-h-[41px] shrink-0 items-center gap-2 border-b px-(--lines-margin) text-muted-foreground"
    >
      <Icon aria-hidden className="size-4 shrink-0 text-icon-muted" />
      <span className="min-w-0 truncate">
        {missing > 0 ? t('checkpoint.untranslated', { count: missing }) : t(`checkpoint.${stage}_title`)}
        <span className="sr-only"> {hint}</span>
      </span>
      {stage === 'done' && tooLong > 0 && (
        <span className="flex min-w-0 items-center gap-1.5 text-warning-foreground">
          <TriangleAlert aria-hidden className="size-4 shrink-0 text-warning" />
          <span className="truncate">{t('checkpoint.timing_review', { count: tooLong })}</span>
        </span>
      )}
      <span className="ms-auto flex shrink-0 items-center">
        {Next && stage !== 'done' && (
          <Button variant="ghost" size="sm" disabled={impossible} onClick={goOn}>
            <Next aria-hidden />
            {t(`checkpoint.${stage}_cta`)}
            <ArrowRight aria-hidden className="turns" />
          </Button>
        )}
        <Button
          variant="ghost"
          size="icon-sm"
          className="flush-end"
          aria-label={t('checkpoint.dismiss_title')}
          title={t('checkpoint.dismiss_title')}
          onClick={() => setDismissed([...dismissed, id])}
        >
          <X aria-hidden />
        </Button>
      </span>
    </div>
  );
}
