import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';

/** Counted, since the same words can be news again. */
const news = createStore(() => ({ text: '', count: 0 }));

/** Somebody who reads through the page later would take old news for something that is still true. */
const GONE_AFTER_MS = 10_000;
let going: ReturnType<typeof setTimeout> | undefined;

/** Reads out what has changed elsewhere on the page than where the focus is, for those who can't see it. */
export function announce(text: string): void {
  clearTimeout(going);
  going = setTimeout(() => news.setState({ text: '' }), GONE_AFTER_MS);
  news.setState(({ count }) => ({ text, count: count + 1 }));
}

export const useNews = () => useStore(news);
