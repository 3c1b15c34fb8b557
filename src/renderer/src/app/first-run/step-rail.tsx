/*
 * Draws the steps as a numbered row of buttons and reports the index of the one clicked. It keeps
 * no record of how far somebody has come, so after going back, the later steps are disabled again
 * and are reached through the wizard's own button.
 */
import { listRow } from '#page/components/ui/list-row.ts';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import type { SetupStep } from './setup-steps.ts';

interface StepRailProps {
  steps: readonly SetupStep[];
  /**
   * Counted from zero, while the labels count from one: at 1, the button "2." is current, the
   * first two can be pressed and the rest can't.
   */
  at: number;
  onStep: (step: number) => void;
}

/** Where one is, and the way back. */
export function StepRail({ steps, at, onStep }: StepRailProps) {
  const { t } = useTranslation();
  return (
    <ol className="-mx-2 grid grid-cols-[repeat(auto-fit,minmax(8.5rem,1fr))] gap-1">
      {steps.map(({ name, title, icon: Icon }, step) => (
        <li key={name}>
          <button
            type="button"
            aria-current={step === at ? 'step' : undefined}
            disabled={step > at}
            className={cn(listRow, 'h-full disabled:pointer-events-none disabled:text-muted-foreground')}
            onClick={() => onStep(step)}
          >
            <Icon aria-hidden />
            <span className="min-w-0">{`${step + 1}. ${t(title)}`}</span>
          </button>
        </li>
      ))}
    </ol>
  );
}
