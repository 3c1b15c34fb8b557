import type { ReactNode } from 'react';

interface ToolFrameProps {
  title: string;
  description?: ReactNode;
  children: ReactNode;
}

/** One tool in the page's column: what it does, then who, the words and the sound. */
export const ToolFrame = ({ title, description, children }: ToolFrameProps) => (
  <section aria-label={title} className="grid grid-cols-[minmax(0,1fr)] gap-8 pt-8 pb-12">
    <header className="grid gap-1">
      <h2 className="text-xl font-semibold">{title}</h2>
      {description && <p className="text-muted-foreground">{description}</p>}
    </header>
    {children}
  </section>
);

/** The end of a tool: its one filled button, below a hairline. */
export const ToolFoot = ({ children }: { children: ReactNode }) => (
  <div className="flex flex-wrap items-center justify-end gap-2 border-t pt-4">{children}</div>
);
