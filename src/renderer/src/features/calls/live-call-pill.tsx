import { WorkPill } from '#page/components/work-pill.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useCallGoesOn } from '#page/lib/calls/call-setup.ts';

/** Somebody on the phone may be waiting for an answer. */
export function LiveCallPill() {
  const { t } = useTranslation();
  return useCallGoesOn() && <WorkPill to="/calls">{t('calls.goes_on')}</WorkPill>;
}
