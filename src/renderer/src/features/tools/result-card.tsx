import { useEffect, useRef, type ReactNode } from 'react';
import { SectionLabel } from '#page/components/section-label.tsx';
import { Card, CardContent } from '#page/components/ui/card.tsx';

interface ResultCardProps {
  icon: ReactNode;
  title: string;
  /** Whose it is. */
  of?: string;
  tools: ReactNode;
  /** Somebody has waited for it: it comes into view. */
  isNew: boolean;
  children: ReactNode;
}

/** What a tool has made: the one thing on the page that can be taken away. */
export function ResultCard({ icon, title, of, tools, isNew, children }: ResultCardProps) {
  const card = useRef<HTMLElement>(null);
  useEffect(() => {
    if (isNew) card.current?.scrollIntoView({ block: 'nearest' });
  }, [isNew]);
  return (
    <section ref={card} aria-label={title} className="scroll-mb-12">
      <Card>
        <CardContent className="grid grid-cols-[minmax(0,1fr)] gap-3">
          <div className="flex items-center justify-between gap-2">
            <div className="flex min-w-0 items-center gap-2">
              <SectionLabel>
                {icon}
                {title}
              </SectionLabel>
              <bdi className="truncate empty:hidden">{of}</bdi>
            </div>
            {tools}
          </div>
          {children}
        </CardContent>
      </Card>
    </section>
  );
}
