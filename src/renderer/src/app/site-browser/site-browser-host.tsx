import { useEffect, useRef, useState, type ReactNode } from 'react';
import { latePart } from '#page/components/late-part.tsx';
import { getBridge } from '#page/lib/bridge.ts';

const SiteBrowserPage = latePart(async () => (await import('./site-browser-page.tsx')).SiteBrowserPage);

/** Keeps the application as it is, and out of reach, while a website shows over it. */
export function SiteBrowserHost({ children }: { children: ReactNode }) {
  const [open, setOpen] = useState(false);
  /** What led to the website: the dialog stands below it, and it has the focus again afterwards. */
  const [opener, setOpener] = useState<Element | null>(null);
  const focused = useRef<Element | null>(null);

  useEffect(() => {
    const browser = getBridge()?.browser;
    if (!browser) return;
    let known = false;
    let shown = true;
    const update = (isOpen: boolean) => {
      if (isOpen) focused.current ??= document.activeElement;
      // Without a focus it is the whole page, which is no place to stand below.
      if (isOpen) setOpener(focused.current === document.body ? null : focused.current);
      setOpen(isOpen);
    };
    const stop = browser.onState((state) => {
      known = true;
      update(state !== null);
    });
    browser.state().then(
      (state) => shown && !known && update(state !== null),
      () => undefined,
    );
    return () => {
      shown = false;
      stop();
    };
  }, []);

  useEffect(() => {
    if (open || !focused.current) return;
    if (focused.current instanceof HTMLElement) focused.current.focus();
    focused.current = null;
  }, [open]);

  return (
    <>
      <div data-slot="studio-workspace" inert={open} aria-hidden={open || undefined} className="contents">
        {children}
      </div>
      {open && <SiteBrowserPage anchor={opener} />}
    </>
  );
}
