import { createStore } from 'zustand/vanilla';
import { knock } from './knock.ts';

/** True since the computer whose studio this is was last asked in vain. */
export const ownerAwayStore = createStore<boolean>(() => false);

export async function ownerAnswers(): Promise<boolean> {
  const away = (await knock()) === 'away';
  ownerAwayStore.setState(away, true);
  return !away;
}
