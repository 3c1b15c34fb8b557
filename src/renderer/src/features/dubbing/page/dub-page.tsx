import { useEffect, useState } from 'react';
import { useDub } from '#page/lib/dubbing/dub-session.ts';
import { LineList } from '../lines/line-list.tsx';
import { DubSidebar } from '../sidebar/dub-sidebar.tsx';
import { DubHeader } from './dub-header.tsx';
import { resetView } from './view.ts';

/** Dubbing: a film goes in, and the same film comes out in another language. */
export function DubPage() {
  const hasLines = useDub(({ segments }) => segments.length > 0);
  const [scrollBox, setScrollBox] = useState<HTMLElement | null>(null);
  useEffect(() => resetView, []);
  return (
    <>
      <DubHeader />
      <div className="flex min-h-0 flex-1 @max-[40rem]/workspace:flex-col">
        <DubSidebar />
        <section className="@container/lines flex min-h-0 min-w-0 flex-1 flex-col">
          <div ref={setScrollBox} className="relative min-h-0 flex-1 overflow-y-auto">
            {hasLines && <LineList scrollBox={scrollBox} />}
          </div>
        </section>
      </div>
    </>
  );
}
