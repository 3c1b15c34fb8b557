import type { CallOutcome } from '#shared/wire/calls.ts';
import { forLog } from '../refusal.ts';
import type { Service } from '../service.ts';
import { phrase, say, sayPhrase } from '../texts.ts';
import type { KeptCall } from './call-records.ts';
import { readSummary, summaryRequest, UNKNOWN_WORDS } from './agent-words.ts';
import { askModel } from './ask-model.ts';
import { taskOf } from './call-settings.ts';

export interface CallEnding {
  /** Why the agent or the line gave up, if one did. */
  failure: string | undefined;
  /** What has ended it in the middle. */
  cutOff: string | undefined;
  byVoicemail: boolean;
}

export interface Conclusion {
  /** None where nobody can tell. */
  outcome: CallOutcome | null;
  summary: string;
}

/** For calls that never came to a conversation. */
const UNANSWERED: Readonly<Record<string, string>> = {
  busy: phrase('The line was busy.'),
  no_answer: phrase('Nobody answered.'),
  canceled: phrase('You hung up before anybody answered.'),
};

/** Others end their sentences as they like. */
const asSentence = (text: string) => say('{{sentence}}.', { sentence: sayPhrase(text).replace(/[.。]*\s*$/, '') });

/** What came of a call that is over. Only what was really said counts. */
export async function concludeCall(
  service: Service,
  call: KeptCall,
  { failure, cutOff, byVoicemail }: CallEnding,
): Promise<Conclusion> {
  const { status, started_at, transcript: lines = [] } = call;
  const unanswered = UNANSWERED[status] && sayPhrase(UNANSWERED[status]);
  if (unanswered) return { outcome: 'not_done', summary: cutOff || unanswered };
  if (failure) {
    const reason = asSentence(failure);
    return {
      outcome: 'failed',
      summary: started_at === undefined ? reason : say('The call could not be finished. {{reason}}', { reason }),
    };
  }
  const theirs = lines.filter(({ speaker }) => speaker === 'caller');
  const withEnd = (summary: string) => (cutOff ? `${summary} ${cutOff}` : summary);
  if (!byVoicemail && theirs.length === 0)
    return { outcome: 'not_done', summary: withEnd(say('The call was answered, but the other person said nothing.')) };
  const end = byVoicemail
    ? 'A voicemail had answered. Nobody has heard the message yet, so nothing is settled.'
    : 'The call is over.';
  try {
    const request = summaryRequest(taskOf(service, call), lines, withEnd(end));
    const { outcome, summary } = await askModel(service, request, NEVER, 'summary', readSummary);
    // Nothing is agreed to by somebody who has said nothing, whatever the model makes of it.
    const isPossible = theirs.some(({ text }) => text !== UNKNOWN_WORDS);
    const isClaimed = outcome === 'booked' || outcome === 'done';
    if (isPossible || !isClaimed) return { outcome, summary: withEnd(summary) };
    const known = byVoicemail
      ? say('A voicemail answered, so nothing is settled yet.')
      : say('Nobody could be understood.');
    return { outcome: 'not_done', summary: withEnd(known) };
  } catch (error) {
    service.journal.write(`A phone call has no summary: ${forLog(error)}`);
  }
  return { outcome: null, summary: withEnd(say('No summary could be written. The transcript has all that was said.')) };
}

const NEVER = new AbortController().signal;
