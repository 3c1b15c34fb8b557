import { seal, unseal } from './sealed-text.ts';

/** In the file of secrets, those without it lie there as they are: not every desktop has a place for a key. */
const MARK = 'sealed:';

export const isSealed = (kept: string): boolean => kept.startsWith(MARK);

export const sealSecret = async (secret: string, key: string): Promise<string> => MARK + (await seal(secret, key));

/** Undefined: it was sealed on another computer, or its key is lost. */
export const openSecret = async (kept: string, key: string | undefined): Promise<string | undefined> =>
  isSealed(kept) ? key && (await unseal(kept.slice(MARK.length), key).catch(() => undefined)) : kept;
