import { tr } from '../../i18n/index.ts';
import { type Database, DATABASE_BLOCKED } from './indexed-db.ts';

/** The browser fails in many ways then, and may end the transaction or close the database by itself. */
const isDiskFull = ({ name, message }: DOMException, mode: IDBTransactionMode) =>
  name === 'QuotaExceededError' ||
  (mode === 'readwrite' &&
    message !== DATABASE_BLOCKED &&
    (name === 'AbortError' || name === 'InvalidStateError' || /\bIO ?error\b/i.test(message)));

/** For what people wait for: a full disk is told in the application's own words. */
export const explainingFullDisk = ({ run }: Database): Database => ({
  async run(mode, action, next) {
    try {
      return await run(mode, action, next);
    } catch (error) {
      if (error instanceof DOMException && isDiskFull(error, mode))
        throw new Error(tr('tts_errors.disk_full'), { cause: error });
      throw error;
    }
  },
});
