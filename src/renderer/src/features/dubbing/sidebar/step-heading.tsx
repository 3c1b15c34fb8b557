import type { ReactNode } from 'react';

interface DubStepHeadingProps {
  step: number;
  title: string;
  /** A tool at the end of the line. */
  end?: ReactNode;
}

export const StepNumber = ({ step }: { step: number }) => (
  <span
    aria-hidden
    className="grid size-5 shrink-0 place-items-center rounded-full bg-(--pressed) text-xs font-medium tabular-nums"
  >
    {step}
  </span>
);

/** Begins one of the numbered steps to a dub. */
export const DubStepHeading = ({ step, title, end }: DubStepHeadingProps) => (
  <div className="flex min-h-8 flex-wrap items-center gap-x-2">
    <StepNumber step={step} />
    <h2 className="max-w-[calc(100%-1.75rem)] font-medium">{title}</h2>
    {end && <span className="ms-auto">{end}</span>}
  </div>
);
