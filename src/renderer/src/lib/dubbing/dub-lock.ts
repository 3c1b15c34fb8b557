import { dubCancelling, dubSession, useDub, useDubCancelling } from './dub-session.ts';
import { isSettled, type DubSession } from './session-fields.ts';
import { stepRunning } from './step-state.ts';

const isTaken = ({ phase, recovery }: DubSession) => !isSettled(phase) || recovery !== null;

/** Nothing may be changed: something works on the dub, or it isn't clear yet whether it still does. */
export const dubLocked = (): boolean => stepRunning() || dubCancelling.getState() || isTaken(dubSession.getState());

export function useDubLocked(): boolean {
  const taken = useDub(isTaken);
  return useDubCancelling() || taken;
}
