/*
 * Starts calls in both directions and brings them to the same point. An outgoing order is checked,
 * the language model is tried, and only then is the number dialled; an incoming leg is taken only
 * if a permitted voice exists and the agent is ready to answer. Either way hold builds the record,
 * joins it with the leg in a HeldCall, and keeps that among the held calls until it has finished
 * and the records are written.
 */
import { randomUUID } from 'node:crypto';
import { canCallWith } from '#shared/utils/calling-voice.ts';
import { canBeDialled } from '#shared/utils/phone-number.ts';
import type { NewCallRequest } from '#shared/wire/calls.ts';
import { whyNot } from '../engines/availability.ts';
import { ENGINES } from '../engines/catalogue.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { engineForPhone } from '../studio/phone-sound.ts';
import { say } from '../texts.ts';
import type { KeptCall } from './call-records.ts';
import { askModel } from './ask-model.ts';
import { callSettings, firstLineFor } from './call-settings.ts';
import type { Plan } from './conversation.ts';
import { HeldCall } from './held-call.ts';
import type { Leg, Line } from './line.ts';
import { maskNumber } from './mask-number.ts';
import { PhoneCall } from './phone-call.ts';
import { agentAnswers, callReadiness } from './readiness.ts';
import { welcomeFor } from './welcome.ts';

const LONGEST_MINUTES = 60;
const INBOUND_MINUTES = 10;
/** The phone network counts from when somebody picks up, and is only to end what nobody else has ended. */
const NETWORK_SPARE_S = 60;

type Order = Pick<NewCallRequest, 'to' | 'brief' | 'profile_id' | 'max_minutes'> & {
  disclosure?: string | undefined;
};

/** Phones somebody. Nobody is rung before all that it needs is there, and the voice may be used. */
export async function placeCall(service: Service, order: Order, signal: AbortSignal): Promise<KeptCall> {
  const { to, max_minutes } = order;
  const brief = order.brief.trim();
  if (!canBeDialled(to)) throw new Refusal(422, say('The number needs a + and its country code'));
  if (!brief) throw new Refusal(422, say('Say what the call is for'));
  // Put this way round so that NaN is refused as well; half a minute is allowed.
  if (!(max_minutes > 0 && max_minutes <= LONGEST_MINUTES))
    throw new Refusal(422, say('A call takes up to {{most}} minutes', { most: LONGEST_MINUTES }));
  const profile = service.voices.find(order.profile_id);
  if (!profile) throw new Refusal(422, say('This voice is gone. Choose another one'));
  if (!canCallWith(profile))
    throw new Refusal(403, say('Only a designed voice, or one verified as your own, may phone people'));
  // Only what is missing carries a detail, so an empty list means ready.
  const lacking = callReadiness(service).flatMap(({ detail }) => detail ?? []);
  if (lacking.length > 0)
    throw new Refusal(409, say('Calls are not set up yet. {{lacking}}', { lacking: lacking.join('. ') }));

  const { calls } = service;
  // One that worked yesterday may be down, and whoever picks up would hear only an apology.
  const ready = [{ role: 'user' as const, content: 'Answer with the word ready.' }];
  // The trial question stops when either the request or the service ends. The leg gets only the
  // service's signal, since a request given up later hangs up through the held call.
  const closing = AbortSignal.any([signal, calls.closing.signal]);
  await askModel(service, ready, closing, 0, (answer) => answer.trim() || undefined);
  // The last chance to stop without ringing anybody.
  signal.throwIfAborted();
  // Ten minutes give 660 seconds: HeldCall hangs up 600 seconds after the answer, and the
  // network's limit lies a minute beyond.
  const maxSeconds = Math.ceil(max_minutes * 60) + NETWORK_SPARE_S;
  const call = { to, from: callSettings(service).from_number, maxSeconds };
  const line = calls.lineFor(service);
  const leg = line.dial(call, calls.closing.signal);
  const firstLine = firstLineFor(service, profile, order.disclosure);
  const record = hold(service, line, leg, {
    direction: 'outbound',
    number: to,
    brief,
    profile,
    max_minutes,
    firstLine,
  });
  // Whoever gives up before they have the answer doesn't know of the call, and can't end it otherwise.
  signal.addEventListener('abort', () => calls.hangUp(record.id), { once: true });
  return record;
}

/** Somebody phones: the agent answers if it is to, and can. */
export function answerCall(service: Service, line: Line, leg: Leg): boolean {
  const { inbound_brief: brief, user_name = '' } = callSettings(service);
  const voices = service.voices.list.filter(canCallWith);
  // The line's chosen voice counts only while it may still phone; otherwise the first permitted
  // one speaks.
  const profile = voices.find(({ id }) => id === line.speaker.voice_id) ?? voices[0];
  // Nothing has been recorded yet, so the line can deal with the caller by itself.
  if (!profile || !agentAnswers(service)) return false;
  const { greeting } = line;
  const welcome = welcomeFor(
    { name: user_name.trim(), words: brief.trim() || greeting, voiceLanguage: profile.language },
    engineForPhone(service, engineFor(service, line)),
  );
  // The leg is answered already, so the conversation begins before hold returns.
  hold(service, line, leg, {
    direction: 'inbound',
    number: leg.from,
    brief,
    profile,
    max_minutes: INBOUND_MINUTES,
    firstLine: welcome.words,
    language: welcome.language,
    greeting,
  });
  return true;
}

/** While the one that was chosen can't speak, the engine in use does. */
function engineFor(service: Service, { speaker }: Line): string {
  const engine = ENGINES.find(({ id }) => id === speaker.engine);
  return engine && whyNot(service, engine) === undefined ? engine.id : '';
}

interface Agreed extends Pick<KeptCall, 'direction' | 'brief'>, Omit<Plan, 'engine'> {
  number: string;
  max_minutes: number;
}

function hold(service: Service, line: Line, leg: Leg, order: Agreed): KeptCall {
  // What remains is the plan for the conversation. Of the number only the masked form enters the
  // record.
  const { number, direction, brief, max_minutes, ...plan } = order;
  const { calls, journal, activity, announce } = service;
  // started_at is left out until somebody answers, and a null ended_at and summary mark the call
  // as open; PhoneCall and openCalls tell by these how far it came.
  const record: KeptCall = {
    direction,
    brief,
    max_minutes,
    id: randomUUID(),
    status: 'queued',
    to_masked: maskNumber(number),
    profile_id: plan.profile.id,
    created_at: Date.now() / 1000,
    ended_at: null,
    duration_s: null,
    outcome: null,
    summary: null,
    takeover: false,
    transcript: [],
  };
  // A failed write is only noted in the journal, so the call itself goes on.
  const save = (changed: KeptCall) =>
    void calls.records
      .save(changed)
      .catch((error: Error) => journal.write(`A phone call isn't kept: ${error.message}`));
  const call = new PhoneCall(record, save);
  const held = new HeldCall(service, call, leg, { ...plan, engine: engineFor(service, line) });
  calls.held.set(call.id, held);
  announce('calls');
  void activity
    .during('call', () => held.finished)
    .then(calls.records.written)
    .finally(() => {
      calls.held.delete(call.id);
      announce('calls');
    });
  // Not the record built above: the leg may have reported a state already, and each change makes a
  // new object.
  return call.record;
}
