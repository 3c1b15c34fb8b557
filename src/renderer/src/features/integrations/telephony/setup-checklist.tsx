import { CircleCheck, CircleDashed } from 'lucide-react';
import type { CallReadinessId, CallReadinessItem } from '#shared/wire/calls.ts';
import { SectionLabel } from '#page/components/section-label.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { SetupStep } from './setup-status.ts';
import { focusStep } from './step-card.tsx';

/** The others are set up on pages of their own. */
const STEPS: Readonly<Partial<Record<CallReadinessId, SetupStep>>> = {
  credentials: 'account',
  tunnel: 'tunnel',
  number: 'number',
  voice: 'voice',
};

/** All that calls need, at a glance; a row leads to its step. */
export function SetupChecklist({ items }: { items: readonly CallReadinessItem[] }) {
  const { t } = useTranslation();
  return (
    <section className="grid gap-2">
      <SectionLabel>{t('twilioIntegration.checklist')}</SectionLabel>
      <ul className="-mx-2 grid">
        {items.map((item) => {
          const step = STEPS[item.id];
          return (
            <li key={item.id}>
              {step ? (
                <button
                  type="button"
                  className="w-full cursor-default rounded-md px-2 py-1 text-start transition-colors hover:bg-muted"
                  onClick={() => focusStep(step)}
                >
                  <Check {...item} />
                </button>
              ) : (
                <div className="px-2 py-1">
                  <Check {...item} />
                </div>
              )}
            </li>
          );
        })}
      </ul>
    </section>
  );
}

function Check({ id, ok, detail }: CallReadinessItem) {
  const { t } = useTranslation();
  const Icon = ok ? CircleCheck : CircleDashed;
  return (
    <span className="flex items-start gap-2">
      <Icon aria-hidden className={ok ? 'mt-0.5 text-success' : 'mt-0.5 text-icon-muted'} />
      <span className="min-w-0">
        {t(`twilioIntegration.check_${id}`)}
        <span className="sr-only"> {t(ok ? 'twilioIntegration.step_done' : 'twilioIntegration.step_todo')}</span>
        {detail && (
          <span dir="auto" className="text-page-start block text-xs wrap-anywhere text-muted-foreground">
            {detail}
          </span>
        )}
      </span>
    </span>
  );
}
