import * as v from 'valibot';
import { valueIn } from '#shared/utils/parse-record.ts';

/** A family with what stands for it now. */
type EngineName = readonly [family: string, ...unknown[]];

const FAMILIES: Readonly<Record<string, readonly string[]>> = {
  speak: ['tts'],
  convert: ['tts', 'asr'],
  transcribe: ['asr'],
};

/** Names the engines that do the work of these steps: others would make other sounds or texts. */
export const enginesAtWork = (steps: readonly { kind: string }[], engines: readonly EngineName[]): string =>
  JSON.stringify(engines.filter(([family]) => steps.some(({ kind }) => FAMILIES[kind]?.includes(family))));

const earlier = v.object({
  engine: v.string(),
  steps: v.array(v.looseObject({ kind: v.string() })),
  edges: v.array(v.string()),
  scripts: v.array(v.unknown()),
});
const names = v.array(v.tupleWithRest([v.string()], v.unknown()));

/** The signature of a run as it is made now. Version 0.1 named all engines in it, and all inputs. */
export function signatureNow(signature: string): string {
  const stored = valueIn(signature);
  // Only looked at: read by a schema, its fields would come in another order.
  if (!v.is(earlier, stored)) return signature;
  const { steps, edges } = stored;
  const engines = valueIn(stored.engine);
  return JSON.stringify({ engine: enginesAtWork(steps, v.is(names, engines) ? engines : []), steps, edges });
}
