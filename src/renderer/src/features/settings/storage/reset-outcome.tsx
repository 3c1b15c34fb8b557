import { joinList } from '#page/i18n/joined.ts';
import * as v from 'valibot';
import { useEffect } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { toast } from '#page/lib/toast.ts';
import { readKept, soundEntries, usually } from '#shared/utils/stored.ts';

const KEY = 'ondrelle.reset-outcome';
const LEFT_MS = 10_000;

const outcome = v.object({
  /** What could not be removed. */
  left: soundEntries(v.string()),
  restarted: usually(v.boolean(), false),
});
type Outcome = v.InferOutput<typeof outcome>;

/** A reset ends by loading the page anew, which would take every notice with it. */
export const keepResetOutcome = (reset: Outcome): void => sessionStorage.setItem(KEY, JSON.stringify(reset));

/** Tells how the reset went that this page was loaded after. */
export function ResetOutcome() {
  const { t } = useTranslation();
  useEffect(() => {
    const kept = sessionStorage.getItem(KEY);
    if (kept === null) return;
    sessionStorage.removeItem(KEY);
    const { left, restarted } = readKept(outcome, kept);
    if (left.length > 0) toast.error(t('settings.reset_partial', { paths: joinList(left) }), { duration: LEFT_MS });
    else toast.success(t(restarted ? 'settings.reset_done_restart' : 'settings.reset_done'));
  }, [t]);
  return null;
}
