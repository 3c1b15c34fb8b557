import type { CallOutcome } from '#shared/wire/calls.ts';
import type { Service } from '../service.ts';
import type { KeptCall } from './call-records.ts';
import { readSummary, summaryRequest, UNKNOWN_WORDS } from './agent-words.ts';
import { askModel } from './ask-model.ts';
import { taskOf } from './call-settings.ts';

export interface CallEnding {
  /** Why the agent or the line gave up, if one did. */
  failure: string | undefined;
  /** What has ended it in the middle, such as "calls were turned off". */
  cutOffBy: string | undefined;
  byVoicemail: boolean;
}

export interface Conclusion {
  /** None where nobody can tell. */
  outcome: CallOutcome | null;
  summary: string;
}

/** For calls that never came to a conversation. */
const UNANSWERED: Readonly<Record<string, string>> = {
  busy: 'The line was busy.',
  no_answer: 'Nobody answered.',
  canceled: 'You hung up before anybody answered.',
};

/** Others end their sentences as they like. */
const asSentence = (text: string) => text.replace(/\.*\s*$/, '.');

/** What came of a call that is over. Only what was really said counts. */
export async function concludeCall(
  service: Service,
  call: KeptCall,
  { failure, cutOffBy, byVoicemail }: CallEnding,
): Promise<Conclusion> {
  const { status, started_at, transcript: lines = [] } = call;
  const cutOff = cutOffBy && `The call was cut off: ${cutOffBy}.`;
  const unanswered = UNANSWERED[status];
  if (unanswered) return { outcome: 'not_done', summary: cutOff || unanswered };
  if (failure) {
    const reason = asSentence(failure);
    return {
      outcome: 'failed',
      summary: started_at === undefined ? reason : `The call could not be finished. ${reason}`,
    };
  }
  const theirs = lines.filter(({ speaker }) => speaker === 'caller');
  const withEnd = (summary: string) => (cutOff ? `${summary} ${cutOff}` : summary);
  if (!byVoicemail && theirs.length === 0)
    return { outcome: 'not_done', summary: withEnd('The call was answered, but the other person said nothing.') };
  const end = byVoicemail
    ? 'A voicemail had answered. Nobody has heard the message yet, so nothing is settled.'
    : 'The call is over.';
  try {
    const request = summaryRequest(taskOf(service, call), lines, withEnd(end));
    const conclusion = readSummary(await askModel(service, request, NEVER, 'summary'));
    if (conclusion) {
      const { outcome, summary } = conclusion;
      // Nothing is agreed to by somebody who has said nothing, whatever the model makes of it.
      const isPossible = theirs.some(({ text }) => text !== UNKNOWN_WORDS);
      const isClaimed = outcome === 'booked' || outcome === 'done';
      if (isPossible || !isClaimed) return { outcome, summary: withEnd(summary) };
      const known = byVoicemail ? 'A voicemail answered, so nothing is settled yet.' : 'Nobody could be understood.';
      return { outcome: 'not_done', summary: withEnd(known) };
    }
  } catch (error) {
    service.journal.write(`A phone call has no summary: ${(error as Error).message}`);
  }
  return { outcome: null, summary: withEnd('No summary could be written. The transcript has all that was said.') };
}

const NEVER = new AbortController().signal;
