import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';

const idle = {
  synthesis: 0,
  transcription: 0,
  dictation: 0,
  translation: 0,
  recording: 0,
  longform: 0,
  batch: 0,
  agent: 0,
  /** From the question where a file goes until it is there. */
  saving: 0,
  /** The listening in a conversion, which as a whole is synthesis. */
  conversion: 0,
  /** From its beginning to its end. Each of its steps is an activity, too. */
  workflow: 0,
};

/** Work of the page that a restart of the application or of the backend would cut short. */
export type AppActivityKind = keyof typeof idle;

const activities = createStore<Readonly<Record<AppActivityKind, number>>>(() => idle);

const count = (kind: AppActivityKind, step: number) =>
  activities.setState((all) => ({ ...all, [kind]: Math.max(0, all[kind] + step) }));

/** Counts a piece of work until the returned release is called; further calls change nothing. */
export function beginAppActivity(kind: AppActivityKind) {
  let running = true;
  count(kind, 1);
  return () => {
    if (!running) return;
    running = false;
    count(kind, -1);
  };
}

export function activeAppWorkCount() {
  const { conversion: _, workflow, ...others } = activities.getState();
  return Math.max(
    workflow,
    Object.values(others).reduce((sum, one) => sum + one, 0),
  );
}

/** Work that the end of the backend would make look like a failure. */
const endings = new Set<() => unknown>();

/** Has work end before the backend does, once the application quits for sure. Gives the way to leave again. */
export function endBeforeQuit(end: () => unknown): () => void {
  endings.add(end);
  return () => void endings.delete(end);
}

export const endWork = () => Promise.allSettled(Array.from(endings, async (end) => await end()));

/** Whether the backend has work of the page. While a file is saved, it waits for somebody to choose a folder. */
export const useBackendWorking = (): boolean =>
  useStore(activities, (work) => Object.values({ ...work, saving: 0 }).some((running) => running > 0));

export function useAppActivities() {
  return useStore(activities);
}
