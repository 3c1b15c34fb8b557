import { useCallback, useSyncExternalStore } from 'react';

const headerAround = (row: Element | null) =>
  row?.closest('[data-slot="workspace-content"]')?.querySelector('[data-slot="workspace-header"]') ?? null;

/** Whether the title bar of the page around `row` already says this title. */
export function paneTitleInShell(row: Element | null, title: string): boolean {
  const shown = headerAround(row)?.querySelector('h1')?.textContent.trim();
  return title.trim() !== '' && shown === title.trim();
}

/** The same, followed as the title bar changes. */
export function useTitleInShell(row: Element | null, title: string): boolean {
  const subscribe = useCallback(
    (listener: () => void) => {
      const changes = new MutationObserver(listener);
      const header = headerAround(row);
      if (header) changes.observe(header, { childList: true, characterData: true, subtree: true });
      return () => changes.disconnect();
    },
    [row],
  );
  return useSyncExternalStore(subscribe, () => paneTitleInShell(row, title));
}
