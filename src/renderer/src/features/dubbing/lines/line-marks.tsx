/*
 * Turns the state of a line in the shown language into badges, each with its explanation as a
 * tooltip. The conditions run parallel to those of `hasTranscriptIssue`, which decides where the
 * issue navigation stops, so a change to one usually concerns the other. Blank text counts as an
 * issue there but has no badge of its own here.
 */
import { Clock, Scissors } from 'lucide-react';
import type { ReactNode } from 'react';
import { Badge } from '#page/components/ui/badge.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { expectedTime } from '#page/lib/dubbing/findings.ts';
import { type DubLine, wordsIn } from '#page/lib/dubbing/line.ts';
import { isUntranslated } from '#page/lib/dubbing/progress.ts';
import { formatSeconds } from '#page/lib/format/seconds.ts';
import { useLineSetting } from './line-setting.ts';

interface MarkProps {
  failed?: boolean;
  why: string;
  children: ReactNode;
}

const Mark = ({ failed = false, why, children }: MarkProps) => (
  <Badge variant={failed ? 'destructive' : 'warning'} title={why}>
    {children}
  </Badge>
);

/** What is wrong with a line, or might be. */
export function LineMarks({ line }: { line: DubLine }) {
  const { t } = useTranslation();
  const { code, begun } = useLineSetting();
  const words = wordsIn(line, code);
  const { fit_status: fit, translate_degraded: reason, error } = words;
  const plan = expectedTime(words);
  // A hurried fit shares the badge of a tight plan, so a line that is both gets one badge, not
  // two. The fit's own times then take precedence over the plan's estimate.
  const isHurried = fit?.status === 'hurried';
  const times = {
    est: formatSeconds(isHurried ? fit.natural_s : plan?.est_dur_s),
    avail: formatSeconds(isHurried ? fit.spoken_s : plan?.available_s),
    seconds: formatSeconds(plan?.est_overrun_s),
  };
  const over = { seconds: formatSeconds(fit?.overflow_s ?? 0) };
  // The badges are independent and several may show at once. The exception is an error, which
  // suppresses the untranslated badge.
  return (
    <>
      {error && (
        <Mark failed why={t('segment.translate_error_title', { error })}>
          {t('common.error')}
        </Mark>
      )}
      {!error && begun && code && isUntranslated(line, code) && (
        <Mark why={t('segment.untranslated_title')}>{t('segment.untranslated')}</Mark>
      )}
      {reason && <Mark why={t('segment.translate_degraded_title', { reason })}>{t('dub.fast_quality')}</Mark>}
      {(isHurried || plan?.status === 'tight') && (
        <Mark why={t('segment.plan_tight_title', times)}>
          <Clock aria-hidden />
          {t('segment.plan_tight')}
        </Mark>
      )}
      {plan?.status === 'impossible' && (
        <Mark failed why={t('segment.plan_impossible_title', times)}>
          {t('segment.plan_impossible', times)}
        </Mark>
      )}
      {fit?.status === 'overflows' && (
        <Mark failed why={t('segment.fit_overflows_title', over)}>
          <Scissors aria-hidden />
          {t('segment.fit_overflows', over)}
        </Mark>
      )}
      {words.qc_flagged && <Mark why={words.qc_recognized || t('dub.qc_btn')}>{t('segment.to_check')}</Mark>}
    </>
  );
}
