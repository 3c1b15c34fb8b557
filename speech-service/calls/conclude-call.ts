import type { CallOutcome, CallRecord } from '#shared/wire/calls.ts';
import type { Service } from '../service.ts';
import { readSummary, summaryRequest } from './agent-words.ts';
import { askModel } from './ask-model.ts';

export interface CallEnding {
  /** Why the agent or the line gave up, if one did. */
  failure: string | undefined;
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

/** What came of a call that is over. Only what was really said counts. */
export async function concludeCall(
  service: Service,
  { status, direction, brief, transcript: lines = [] }: CallRecord,
  { failure, byVoicemail }: CallEnding,
): Promise<Conclusion> {
  const unanswered = UNANSWERED[status];
  if (unanswered) return { outcome: 'not_done', summary: unanswered };
  if (failure) return { outcome: 'failed', summary: `The call could not be finished: ${failure}.` };
  if (!byVoicemail && !lines.some(({ speaker }) => speaker === 'caller'))
    return { outcome: 'not_done', summary: 'The call was answered, but nobody said anything.' };
  const end = byVoicemail ? 'A voicemail had answered. Nobody has heard the message yet.' : 'The call is over.';
  try {
    const answer = await askModel(service, summaryRequest({ direction, brief }, lines, end), NEVER, 'summary');
    const conclusion = readSummary(answer);
    if (conclusion) return conclusion;
  } catch (error) {
    service.journal.write(`A phone call has no summary: ${(error as Error).message}`);
  }
  return { outcome: null, summary: 'No summary could be written. The transcript has all that was said.' };
}

const NEVER = new AbortController().signal;
