import { parseRecord } from '#shared/utils/parse-record.ts';
import { storedStore } from '#page/lib/storage/stored-store.ts';

/** The answer that was given before there was a backend to keep it. */
export interface EarlyAnswer {
  enabled: boolean;
  /** The backend has it, and alone decides from then on. */
  settled: boolean;
}

export const earlyAnswer = storedStore<EarlyAnswer | null>('ondrelle.setup.analytics-consent.v1', (text) => {
  const { enabled, settled } = parseRecord(text ?? '');
  return typeof enabled === 'boolean' ? { enabled, settled: settled === true } : null;
});
