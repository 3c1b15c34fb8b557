/*
 * Puts a running service into states that are hard to reach otherwise: changed conditions, a
 * frozen thread, a sudden end, false announcements, a phone call or cut connections. Routes that
 * would stop their own answer put the act off with a timer and reply first.
 */
import { usualConditions } from '../control/conditions.ts';
import { integer, list, number, oneOf, optional, record, text } from '../http/fields.ts';
import { jsonRoute, route } from '../http/route.ts';
import { Refusal } from '../refusal.ts';

/** Lets a test make the hard cases. Part of the service only when the test asked for it at the start. */
export const control = [
  route('GET /control', 'The conditions in force', ({ service }) => service.conditions),

  jsonRoute(
    'PUT /control',
    'Set conditions; the others go back to the usual',
    { conditions: record },
    (call, values) => {
      const usual = usualConditions();
      // Checked before anything is set, so one unknown name leaves all conditions as they were.
      const unknown = Object.keys(values.conditions).filter((name) => !Object.hasOwn(usual, name));
      if (unknown.length > 0) throw new Refusal(422, `There is no condition "${unknown.join('", "')}"`);
      // Written into the same object, so whoever holds it sees the change. The usual values come
      // first, and the given ones then override them.
      return Object.assign(call.service.conditions, usual, values.conditions);
    },
  ),

  jsonRoute('POST /control/freeze', 'Answer nothing for a while', { ms: integer }, (_, { ms }) => {
    // After this answer has left.
    setTimeout(() => Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, ms), 20);
    // `Atomics.wait` blocks the whole thread, so other requests and timers also wait until `ms`
    // has passed.
    return {};
  }),

  jsonRoute(
    'POST /control/exit',
    'End as a broken service does',
    { code: optional(integer), signal: optional(text), output: optional(list), afterMs: optional(number) },
    (_, { code = 1, signal, output = [], afterMs = 20 }) => {
      for (const line of output) console.error(String(line));
      // A signal wins over the exit code. With neither, the process ends with code 1 after 20 ms.
      setTimeout(() => (signal ? process.kill(process.pid, signal) : process.exit(code)), afterMs);
      return {};
    },
  ),

  jsonRoute(
    'POST /control/announce',
    'Tell of a change that did not happen',
    { kind: oneOf('profiles', 'generation_history', 'export_history', 'model_status', 'projects', 'dub_history') },
    ({ service }, { kind }) => {
      service.announce(kind);
      return {};
    },
  ),

  route('POST /control/phone', 'Somebody phones; gives whether the agent talks with them', async ({ service }) => ({
    answered: await service.calls.scripted?.call(),
  })),

  route('POST /control/cut', 'Cut every open connection', ({ service }) => {
    setTimeout(() => service.cutConnections(), 20);
    return {};
  }),
];
