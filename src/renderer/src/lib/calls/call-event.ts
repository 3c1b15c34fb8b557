/*
 * Turns the text of a call's stream messages into typed events, or undefined where a message can't
 * be used. One table of schemas gives the checks, the event union and the list of names. The
 * parser settles the type first, then reads the fields by that type's schema.
 */
import * as v from 'valibot';
import { valueIn } from '#shared/utils/parse-record.ts';
import { anyRecord, ifSound, readSound, usually, wholeOrNull } from '#shared/utils/stored.ts';
import type { CallRecord } from '#shared/wire/calls.ts';

const textOrNull = usually(v.nullable(v.string()), null);
const anything = v.optional(v.unknown());

/** What a call's event stream tells, as far as it can be read: backends leave out fields. */
const EVENTS = {
  status: v.object({ status: v.string() }),
  transcript: v.object({
    speaker: v.picklist(['agent', 'caller']),
    text: v.string(),
    t: usually(v.number(), 0),
    final: usually(v.boolean(), true),
  }),
  agent_state: v.pipe(
    v.object({ state: anything, agent_state: anything, takeover: ifSound(v.boolean()) }),
    v.transform(({ state, agent_state, takeover }) => ({ state: state ?? agent_state, takeover })),
    v.object({ state: v.picklist(['listening', 'thinking', 'speaking']), takeover: v.optional(v.boolean()) }),
  ),
  outcome: v.object({ outcome: textOrNull, summary: textOrNull }),
  ended: v.object({
    call: ifSound(v.custom<CallRecord>((call) => v.is(anyRecord, call))),
    status: ifSound(v.string()),
    duration_s: usually(v.nullable(v.number()), null),
    ended_at: ifSound(v.union([v.string(), v.number()])),
  }),
} satisfies Record<string, v.GenericSchema>;
type EventType = keyof typeof EVENTS;

/**
 * Indexing the mapped type makes a union, so a switch on `type` narrows to that event's fields.
 */
export type CallEvent = { [Type in EventType]: { type: Type } & v.InferOutput<(typeof EVENTS)[Type]> }[EventType];
/**
 * The stream's follower also listens for these names, so a new schema is subscribed to without
 * further change.
 */
export const EVENT_TYPES = Object.keys(EVENTS) as EventType[];

const typed = v.object({ type: ifSound(v.string()) });

/** Reads one message. Its own `type` counts before the stream's name for it, which is "message" when it has none. */
export function parseCallEvent(data: string, name?: string): CallEvent | undefined {
  // The stream's name steps in only when `type` is undefined: a "message" holding type "status" is
  // read as a status, while one without a type matches no schema and gives undefined.
  const message = valueIn(data);
  const { type = name } = readSound(typed, message);
  const known = EVENT_TYPES.find((one) => one === type);
  const event = known && readSound(wholeOrNull(EVENTS[known]), message);
  return event ? ({ type: known, ...event } as CallEvent) : undefined;
}
