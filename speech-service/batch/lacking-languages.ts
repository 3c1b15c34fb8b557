import type { BatchJob } from '#shared/wire/batch.ts';
import { translatesHere } from '../engines/translators.ts';
import type { Service } from '../service.ts';
import { say, sayList } from '../texts.ts';
import {
  type HasWay,
  howToGetLanguages,
  knownWays,
  sayLanguage,
  translationGap,
} from '../translation/translate-lines.ts';

/** Which languages the translator in use can't reach is known beforehand only where it is a program of this computer. */
export const waysNow = async (service: Service, signal: AbortSignal, age?: number): Promise<HasWay> =>
  translatesHere(service) ? await knownWays(signal, age) : () => true;

/** Languages that a film can't be dubbed into yet, as nothing here translates into them. */
export const findLacks = (source: string, targets: readonly string[], hasWay: HasWay): readonly string[] =>
  targets.filter((target) => !hasWay(source, target));

/** Why the film fails, and what would help. */
export function tellLacks(source: string, lacks: readonly string[]) {
  const ways = sayList(lacks.map((target) => `${sayLanguage(source)} → ${sayLanguage(target)}`));
  return {
    error: ways
      ? `${ways}: ${translationGap() ?? howToGetLanguages()}`
      : say('The languages that were missing are here now. Try again'),
    setup_required: null,
    unreachable_langs: lacks.length > 0 ? lacks : null,
  } satisfies Partial<BatchJob>;
}
