import * as v from 'valibot';
import { storedStore } from '#page/lib/storage/stored-store.ts';
import { readKept, usually, wholeOrNull } from '#shared/utils/stored.ts';

/** The answer that was given before there was a backend to keep it. */
const answer = v.object({
  enabled: v.boolean(),
  /** The backend has it, and alone decides from then on. */
  settled: usually(v.boolean(), false),
});

export const earlyAnswer = storedStore('ondrelle.setup.analytics-consent.v1', (text) =>
  readKept(wholeOrNull(answer), text),
);
