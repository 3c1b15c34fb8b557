import { useEffect, useRef, type ReactNode } from 'react';
import { announce } from '#page/lib/announce.ts';
import { cn } from '#page/lib/cn.ts';

interface GateHeadlineProps {
  /** The state at a glance, before it is read. */
  sign: ReactNode;
  heading: string;
  failed?: boolean;
  /** To be told at once, unlike the beginning of an ordinary start. */
  news?: boolean;
  children: ReactNode;
}

export function GateHeadline({ sign, heading, failed = false, news = false, children }: GateHeadlineProps) {
  const title = useToldHeading(heading, news);
  return (
    <section className="grid justify-items-start gap-3">
      <div className="flex items-center gap-2">{sign}</div>
      <h1
        ref={title}
        tabIndex={-1}
        className={cn('text-xl font-semibold text-balance no-underline', failed && 'text-destructive-foreground')}
      >
        {heading}
      </h1>
      {children}
    </section>
  );
}

/** Tells whoever can't see the screen each new heading, and the first one if it is `news`. */
function useToldHeading(heading: string, news: boolean) {
  const title = useRef<HTMLHeadingElement>(null);
  const told = useRef(news ? null : heading);
  useEffect(() => {
    if (told.current === heading) return;
    told.current = heading;
    // What the gate has just hidden keeps the focus until the next drawing.
    const focused = document.activeElement;
    if (focused && focused !== document.body && focused.checkVisibility()) announce(heading);
    else title.current?.focus();
  }, [heading]);
  return title;
}
