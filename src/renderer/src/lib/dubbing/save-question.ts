import { createStore } from 'zustand/vanilla';

/** What becomes of a dub that another device has saved since it was opened here: this one's takes its place, or both stay. */
export type SaveChoice = 'mine' | 'both';

interface SaveQuestion {
  open: boolean;
  name: string;
  /** null: nothing is saved. */
  answer: (choice: SaveChoice | null) => void;
}

export const saveQuestion = createStore<SaveQuestion>(() => ({ open: false, name: '', answer: () => {} }));

export const askWhichStays = (name: string): Promise<SaveChoice | null> =>
  new Promise((answer) => saveQuestion.setState({ open: true, name, answer }));
