/*
 * Shows where a model's licence acceptance stands: a line with icon and date, the digest of the
 * accepted terms, and the fields that have changed. The state picks both the look and the
 * sentence, and one that isn't known falls back to a warning and "not accepted" in both.
 */
import { joinList } from '#page/i18n/joined.ts';
import { CircleCheck, CircleHelp, TriangleAlert } from 'lucide-react';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import type { LicenceAcceptance } from '#shared/wire/model-terms.ts';
import { CopyValue } from './copy-value.tsx';
import { formatLicenceDate } from './licence-texts.ts';

const LOOKS = {
  not_required: { icon: CircleHelp, ink: 'text-muted-foreground' },
  accepted: { icon: CircleCheck, ink: 'text-success' },
};
/**
 * For each state that has no entry in `LOOKS`: withdrawn, updated, not accepted or unknown.
 */
const NEEDED = { icon: TriangleAlert, ink: 'text-warning-foreground' };

function useStateText({ state, last_action, accepted_at }: LicenceAcceptance): string {
  const { t, i18n } = useTranslation();
  // For updated terms the date is that of the earlier acceptance; for the other states it is that
  // of the last action.
  const moment = formatLicenceDate(state === 'terms_updated' ? accepted_at : last_action?.at, i18n.language);
  // Without a date the sentence is chosen from the undated texts, so no gap is left in it.
  const dated = moment === undefined ? undefined : { date: moment };
  switch (state) {
    case 'not_required':
      return t('modelLicense.stateNotRequired');
    case 'accepted':
      return dated ? t('modelLicense.stateAccepted', dated) : t('modelLicense.stateAcceptedUndated');
    case 'withdrawn':
      return dated ? t('modelLicense.stateWithdrawn', dated) : t('modelLicense.stateWithdrawnUndated');
    case 'terms_updated':
      return dated ? t('modelLicense.stateUpdated', dated) : t('modelLicense.stateUpdatedUndated');
    default:
      return t('modelLicense.stateNotAccepted');
  }
}

/** Whether the terms as they are now are accepted, and since when. */
export function LicenceAcceptanceState({ acceptance }: { acceptance: LicenceAcceptance }) {
  const { t } = useTranslation();
  // `changed_fields` may be missing and then counts as none. A field without a translation is
  // shown under its raw name.
  const { state, last_action, changed_fields = [] } = acceptance;
  const { icon: Icon, ink } = state === 'not_required' || state === 'accepted' ? LOOKS[state] : NEEDED;
  const text = useStateText(acceptance);
  return (
    <div role="status" className="mt-1 grid gap-1">
      <p className={cn('flex items-start gap-1.5 font-medium', ink)}>
        <Icon aria-hidden className="mt-0.5" />
        <span className="min-w-0">{text}</span>
      </p>
      {state === 'accepted' && last_action?.fingerprint && (
        <p className="text-xs text-muted-foreground">
          {`${t('modelLicense.termsHash')}: `}
          <CopyValue value={last_action.fingerprint} />
        </p>
      )}
      {changed_fields.length > 0 && (
        <p className="text-xs text-muted-foreground">
          {t('modelLicense.changedFields', {
            fields: joinList(changed_fields.map((name) => t(`modelLicense.field.${name}`, { defaultValue: name }))),
          })}
        </p>
      )}
    </div>
  );
}
