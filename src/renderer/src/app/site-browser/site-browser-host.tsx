import { useState, type ReactNode } from 'react';
import { latePart } from '#page/components/late-part.tsx';

const SiteBrowserWatch = latePart(async () => (await import('./site-browser-watch.tsx')).SiteBrowserWatch);

/** Keeps the application as it is, and out of reach, while a website shows over it. */
export function SiteBrowserHost({ children }: { children: ReactNode }) {
  const [open, setOpen] = useState(false);
  return (
    <>
      <div data-slot="studio-workspace" inert={open} aria-hidden={open || undefined} className="contents">
        {children}
      </div>
      <SiteBrowserWatch open={open} onOpen={setOpen} />
    </>
  );
}
