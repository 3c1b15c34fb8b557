import type { ReactNode } from 'react';

interface DubFieldRowProps {
  label: string;
  /** The id of the control that it names. */
  htmlFor?: string;
  hint?: string;
  children: ReactNode;
}

/** One setting on one line. */
export function DubFieldRow({ label, htmlFor, hint, children }: DubFieldRowProps) {
  const look = { title: hint, className: 'min-w-0 flex-1 text-muted-foreground' };
  return (
    <div className="flex min-h-8 items-center gap-3">
      {htmlFor ? (
        <label htmlFor={htmlFor} {...look}>
          {label}
        </label>
      ) : (
        <span {...look}>{label}</span>
      )}
      {children}
    </div>
  );
}
