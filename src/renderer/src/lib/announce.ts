import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';

/** Counted, since the same words can be news again. */
const news = createStore(() => ({ text: '', count: 0 }));

/** Reads out what has changed elsewhere on the page than where the focus is, for those who can't see it. */
export const announce = (text: string): void => news.setState(({ count }) => ({ text, count: count + 1 }));

export const useNews = () => useStore(news);
