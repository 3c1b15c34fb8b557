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
  <div className="flex h-8 items-center gap-2">
    <StepNumber step={step} />
    <h2 title={title} className="min-w-0 flex-1 truncate font-medium">
      {title}
    </h2>
    {end}
  </div>
);
