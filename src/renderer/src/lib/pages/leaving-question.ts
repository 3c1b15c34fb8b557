import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';

interface Leaving {
  /** What leaving would end, each in a sentence. */
  losses: readonly (() => string)[];
  /** Given while people are being asked. */
  answer?: ((leave: boolean) => void) | undefined;
}

const store = createStore<Leaving>(() => ({ losses: [] }));

export const useLeavingQuestion = (): Leaving => useStore(store);

/**
 * For work that ends with its page: until the returned release, whoever goes elsewhere is asked first. `loss` says what
 * that would end.
 */
export function askBeforeLeaving(loss: () => string): () => void {
  // Of two alike each is released by itself.
  const own = () => loss();
  store.setState(({ losses }) => ({ losses: [...losses, own] }));
  return () => store.setState(({ losses }) => ({ losses: losses.filter((one) => one !== own) }));
}

export function answerLeaving(leave: boolean): void {
  const { answer } = store.getState();
  store.setState({ answer: undefined });
  answer?.(leave);
}

/** Whether what shows may be left, as people have answered if something would end with it. */
export async function mayLeave(): Promise<boolean> {
  answerLeaving(false);
  if (store.getState().losses.length === 0) return true;
  return new Promise((resolve) => {
    store.setState({ answer: resolve });
  });
}
