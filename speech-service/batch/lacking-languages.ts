import type { BatchJob } from '#shared/wire/batch.ts';
import { lacksTranslator, translatesHere } from '../engines/translators.ts';
import type { Service } from '../service.ts';
import {
  type HasWay,
  howToGetLanguages,
  knownWays,
  languageName,
  translationGap,
} from '../translation/translate-lines.ts';

/** Languages that a film can't be dubbed into yet. */
interface Lacks {
  /** Nothing here translates into them. */
  unreachable: readonly string[];
  /** The service can install by itself what is missing. */
  installable: readonly string[];
}

/** Which languages the translator in use can't reach is known beforehand only where it is a program of this computer. */
export const waysNow = async (service: Service, signal: AbortSignal, age?: number): Promise<HasWay> =>
  translatesHere(service) ? await knownWays(signal, age) : () => true;

export function findLacks(service: Service, source: string, targets: readonly string[], hasWay: HasWay): Lacks {
  const isInstalled = !lacksTranslator(service);
  return {
    unreachable: targets.filter((target) => !hasWay(source, target)),
    installable: targets.filter((target) => !isInstalled && hasWay(source, target)),
  };
}

/** Why the film fails, and what would help. */
export function tellLacks(source: string, { unreachable, installable }: Lacks) {
  const tell = (targets: readonly string[], remedy: string) =>
    targets.length > 0
      ? [`${targets.map((target) => `${languageName(source)} → ${languageName(target)}`).join(', ')}: ${remedy}`]
      : [];
  const lacks = [
    ...tell(unreachable, translationGap() ?? howToGetLanguages),
    ...tell(installable, 'The translator has to be installed first'),
  ];
  return {
    error: lacks.join('\n') || 'The languages that were missing are here now. Try again',
    setup_required:
      installable.length > 0 ? { kind: 'argos_packs', source_lang: source, target_langs: installable } : null,
    unreachable_langs: unreachable.length > 0 ? unreachable : null,
  } satisfies Partial<BatchJob>;
}
