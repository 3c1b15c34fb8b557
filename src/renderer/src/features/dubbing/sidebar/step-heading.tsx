import type { ReactNode } from 'react';

interface DubStepHeadingProps {
  step: number;
  title: string;
  /** A tool at the end of the line. */
  end?: ReactNode;
}

/** Begins one of the numbered steps to a dub. */
export const DubStepHeading = ({ step, title, end }: DubStepHeadingProps) => (
  <div className="flex h-8 items-center gap-2">
    <span
      aria-hidden
      className="grid size-5 shrink-0 place-items-center rounded-full bg-(--pressed) text-xs font-medium tabular-nums"
    >
      {step}
    </span>
    <h2 title={title} className="min-w-0 flex-1 truncate font-medium">
      {title}
    </h2>
    {end}
  </div>
);
