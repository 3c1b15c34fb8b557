/*
 * Ties calls to the start and end of the service. At the start the lines learn who answers, and
 * records without a summary are closed with what they hold. At the end the running calls are hung
 * up without one, which leaves their records open for the next start to close.
 */
import type { Service } from '../service.ts';
import { say } from '../texts.ts';
import type { KeptCall } from './call-records.ts';
import { answerCall } from './place-call.ts';
import { ScriptedLine } from './scripted/scripted-line.ts';

/** Answers whoever calls, and ends on paper what the last run has left open. */
export async function openCalls(service: Service) {
  const { calls, controlled, journal } = service;
  if (controlled) calls.scripted = new ScriptedLine(service);
  for (const line of calls.lines) line.answerWith((leg) => answerCall(service, line, leg));
  const open = calls.records.list.filter(({ summary }) => summary === null);
  if (open.length === 0) return;
  await calls.records
    .save(...open.map(cutOff))
    .catch((error: Error) => journal.write(`Calls of the last run stay open: ${error.message}`));
}

/** The service has ended in the middle of it. What was said until then is all that is known. */
function cutOff(call: KeptCall): KeptCall {
  if (call.ended_at !== null)
    return { ...call, summary: say('The speech backend ended before a summary was written.') };
  // The last line's time serves as the duration: answered at 1000 with a last line at 42.5, the
  // call ended at 1042.5.
  const duration_s = call.transcript?.at(-1)?.t ?? 0;
  const ended_at = Number(call.started_at ?? call.created_at) + duration_s;
  const ended = { ...call, ended_at, duration_s, takeover: false };
  return call.started_at === undefined
    ? {
        ...ended,
        status: 'canceled',
        outcome: 'not_done',
        summary: say('The speech backend ended before anybody answered.'),
      }
    : {
        ...ended,
        status: 'failed',
        outcome: 'failed',
        summary: say('The call was cut off: the speech backend ended.'),
      };
}

export const closeCalls = async ({ calls }: Service) => {
  const cutOff = [...calls.held.values()].filter(({ call }) => !call.isOver);
  // Must come before hanging up: HeldCall looks at this signal when its leg ends, and would
  // otherwise begin a summary.
  calls.closing.abort();
  for (const held of cutOff) held.hangUp();
  await Promise.all(cutOff.map(({ finished }) => finished));
  await calls.records.written();
};
