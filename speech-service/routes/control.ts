import { usualConditions } from '../control/conditions.ts';
import * as rows from '../control/rows.ts';
import { serve } from '../http/serve.ts';
import { Refusal } from '../refusal.ts';

/** Lets a test make the hard cases. Part of the service only when the test asked for it at the start. */
export const control = serve(rows, {
  state: ({ service }) => service.conditions,

  order: ({ service }, { conditions }) => {
    const usual = usualConditions();
    const unknown = Object.keys(conditions).filter((name) => !Object.hasOwn(usual, name));
    if (unknown.length > 0) throw new Refusal(422, `There is no condition "${unknown.join('", "')}"`);
    return Object.assign(service.conditions, usual, conditions);
  },

  freeze: (_, { ms }) => {
    // After this answer has left.
    setTimeout(() => Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, ms), 20);
    return {};
  },

  exit: (_, { code = 1, signal, output = [], afterMs = 20 }) => {
    for (const line of output) console.error(String(line));
    setTimeout(() => (signal ? process.kill(process.pid, signal) : process.exit(code)), afterMs);
    return {};
  },

  announce: ({ service }, { kind }) => {
    service.announce(kind);
    return {};
  },

  phone: async ({ service }) => ({ answered: await service.calls.scripted?.call() }),

  cut: ({ service }) => {
    setTimeout(() => service.cutConnections(), 20);
    return {};
  },
});
