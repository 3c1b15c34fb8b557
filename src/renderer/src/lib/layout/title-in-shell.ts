import { useLayoutEffect, useState, type RefObject } from 'react';

const headerAround = (row: Element | null) =>
  row?.closest('[data-slot="workspace-content"]')?.querySelector('[data-slot="workspace-header"]') ?? null;

/** Whether the title bar of the page around `row` already says this title. */
export function paneTitleInShell(row: Element | null, title: string): boolean {
  const shown = headerAround(row)?.querySelector('h1')?.textContent.trim();
  return title.trim() !== '' && shown === title.trim();
}

/** The same, followed as the title bar changes. */
export function useTitleInShell(row: RefObject<Element | null>, title: string): boolean {
  const [shown, setShown] = useState(false);
  useLayoutEffect(() => {
    const look = () => setShown(paneTitleInShell(row.current, title));
    const changes = new MutationObserver(look);
    const header = headerAround(row.current);
    if (header) changes.observe(header, { childList: true, characterData: true, subtree: true });
    look();
    return () => changes.disconnect();
  }, [row, title]);
  return shown;
}
