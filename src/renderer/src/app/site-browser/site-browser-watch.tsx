import { useEffect, useRef, useState } from 'react';
import { getBridge } from '#page/lib/bridge.ts';
import { SiteBrowserPage } from './site-browser-page.tsx';

interface SiteBrowserWatchProps {
  open: boolean;
  onOpen: (open: boolean) => void;
}

/** Hears of a website that shows over the window, and gives the focus back after it. */
export function SiteBrowserWatch({ open, onOpen }: SiteBrowserWatchProps) {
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
      onOpen(isOpen);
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
  }, [onOpen]);

  useEffect(() => {
    if (open || !focused.current) return;
    if (focused.current instanceof HTMLElement) focused.current.focus();
    focused.current = null;
  }, [open]);

  return open && <SiteBrowserPage anchor={opener} />;
}
