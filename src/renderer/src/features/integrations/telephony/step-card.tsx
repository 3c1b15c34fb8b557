import { Check } from 'lucide-react';
import { useId, type ReactNode } from 'react';
import { Badge } from '#page/components/ui/badge.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { setupSteps, type SetupStep, type StepStatus } from './setup-status.ts';

const titleId = (step: SetupStep) => `twilio-step-${step}-title`;

export function focusStep(step: SetupStep): void {
  const title = document.getElementById(titleId(step));
  title?.scrollIntoView({ behavior: 'smooth', block: 'start' });
  title?.focus({ preventScroll: true });
}

interface StepCardProps {
  step: SetupStep;
  title: string;
  description: string;
  status: StepStatus;
  /** While something is saved nothing else can be changed. */
  locked: boolean;
  /** What was refused here. */
  fault: string | undefined;
  /** For its submit button, and for Enter in a field. */
  onSave: () => Promise<void>;
  footer?: ReactNode;
  children: ReactNode;
}

/** One of the numbered steps. */
export function StepCard({ step, title, description, status, locked, fault, onSave, footer, children }: StepCardProps) {
  const { t } = useTranslation();
  const hint = useId();
  const done = status === 'done';
  return (
    <section aria-labelledby={titleId(step)} aria-describedby={hint} className="rounded-lg border bg-card p-4">
      <header className="flex items-start gap-3">
        <span
          aria-hidden
          className="grid size-6 shrink-0 place-items-center rounded-full bg-secondary text-xs font-medium tabular-nums"
        >
          {done ? <Check className="size-3.5 text-success" /> : setupSteps.indexOf(step) + 1}
        </span>
        <div className="min-w-0 flex-1">
          <h3 id={titleId(step)} tabIndex={-1} className="w-fit scroll-mt-8 rounded-sm text-base font-medium">
            {title}
          </h3>
          <p id={hint} className="text-xs text-muted-foreground">
            {description}
          </p>
        </div>
        <Badge variant={done ? 'success' : 'outline'}>{t(`twilioIntegration.step_${status}`)}</Badge>
      </header>
      <form
        noValidate
        onSubmit={(event) => {
          event.preventDefault();
          void onSave();
        }}
      >
        <fieldset disabled={locked} className="grid min-w-0 grid-cols-[minmax(0,1fr)] gap-4 pt-4 @2xl:ps-9">
          {children}
          {fault && <Callout tone="error" title={fault} />}
          {footer && <div className="flex flex-wrap items-center gap-x-3 gap-y-2">{footer}</div>}
        </fieldset>
      </form>
    </section>
  );
}
