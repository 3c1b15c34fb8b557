import { useEffect } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { toast } from '#page/lib/toast.ts';

const KEY = 'ondrelle.reset-outcome';
const LEFT_MS = 10_000;

interface Outcome {
  /** What could not be removed. */
  left: string[];
  restarted: boolean;
}

/** A reset ends by loading the page anew, which would take every notice with it. */
export const keepResetOutcome = (outcome: Outcome): void => sessionStorage.setItem(KEY, JSON.stringify(outcome));

/** Tells how the reset went that this page was loaded after. */
export function ResetOutcome() {
  const { t } = useTranslation();
  useEffect(() => {
    const kept = sessionStorage.getItem(KEY);
    if (kept === null) return;
    sessionStorage.removeItem(KEY);
    const { left, restarted } = JSON.parse(kept) as Outcome;
    if (left.length > 0) toast.error(t('settings.reset_partial', { paths: left.join(', ') }), { duration: LEFT_MS });
    else toast.success(t(restarted ? 'settings.reset_done_restart' : 'settings.reset_done'));
  }, [t]);
  return null;
}
