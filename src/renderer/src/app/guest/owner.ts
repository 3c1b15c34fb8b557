/*
 * Knocks without a PIN; only `away` counts as no answer.
 */
import { ownerAwayStore } from '#page/lib/owner-away.ts';
import { knock } from './knock.ts';

export async function ownerAnswers(): Promise<boolean> {
  const away = (await knock()) === 'away';
  ownerAwayStore.setState(away, true);
  return !away;
}
