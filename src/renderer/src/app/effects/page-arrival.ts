import { useEffect, useLayoutEffect, useRef } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { isByPointer } from '#page/lib/by-pointer.ts';
import { useShownPath } from '#page/lib/pages/shown-path.ts';
import { takesText } from './studio-keys.ts';

const PAGE = '[data-slot=page]';
const IN_FRONT = '[role=dialog],[role=alertdialog],[role=menu]';

const pageTitle = () => document.querySelector<HTMLElement>(`${PAGE} [data-slot=workspace-header] h1`);

/** Whether the page has put the focus there, or somebody writes. The link that led to the page has had its use. */
const isWanted = (focused: Element | null) =>
  takesText(focused) || Boolean(focused?.closest(PAGE) && !focused.closest('nav'));

/** Gives the focus to the title, once nothing is in front of the page any more. Gives what ends the wait. */
function focusTitle(title: HTMLElement): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const stop = () => {
    clearTimeout(timer);
    document.removeEventListener('focusout', later);
  };
  const settle = () => {
    if (document.activeElement?.closest(IN_FRONT)) return;
    stop();
    if (isWanted(document.activeElement)) return;
    title.tabIndex = -1;
    title.focus({ preventScroll: true });
  };
  // What closes gives the focus back first.
  const later = () => {
    clearTimeout(timer);
    timer = setTimeout(settle);
  };
  document.addEventListener('focusout', later);
  settle();
  return stop;
}

/** Tells those who can't see it which page has come: the window is named after it, and its title gets the focus. */
export function PageArrival(): null {
  const { t } = useTranslation();
  const path = useShownPath();
  const arrived = useRef<string>(undefined);
  // In a low window it is the page itself that scrolls.
  useLayoutEffect(() => {
    document.querySelector(PAGE)!.scrollTop = 0;
  }, [path]);
  useEffect(() => {
    let stop = () => {};
    const arrive = () => {
      const title = pageTitle();
      if (!title) return;
      late.disconnect();
      document.title = `${title.textContent} · ${t('app.name')}`;
      if (arrived.current === path) return;
      arrived.current = path;
      if (!isByPointer()) stop = focusTitle(title);
    };
    // The first page joins the studio's frame when it has loaded.
    const late = new MutationObserver(arrive);
    late.observe(document.querySelector(PAGE)!, { childList: true, subtree: true });
    arrive();
    return () => {
      late.disconnect();
      stop();
    };
  }, [path, t]);
  useEffect(() => () => void (document.title = t('app.name')), [t]);
  return null;
}
