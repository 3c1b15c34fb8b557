/** The hard cases a test can order. Without the control address every value stays as it is here. */

import type { PhoneScript } from './phone-script.ts';

/** What happens to the answers of one place instead of, or on top of, the usual. */
export interface Rule {
  /** Such as "POST /generate"; a star at the end stands for any rest. */
  on: string;
  /** Answer this instead. `body` is JSON; `html` is a page as a proxy sends it, without the marker header. */
  status?: number;
  body?: unknown;
  html?: string;
  delayMs?: number;
  /** Cut the connection after so many bytes of the body. */
  cutAfter?: number;
  bytesPerSecond?: number;
  /** Holds for so many calls; without it until the next order. */
  times?: number;
}

export interface Conditions {
  /** Before the port opens. */
  startDelayMs: number;
  /** Lines on standard error before the port opens. */
  startOutput: string[];
  /** End with this code instead of opening the port. */
  startExit: number | undefined;
  /** The file of what understands speech instead of PocketSphinx, from the start to the end; null leaves nothing that does. */
  listener: `${string}.js` | null | undefined;
  rules: Rule[];
  /** Waiting time for each character of a take, on top of the real work. */
  secondsPerCharacter: number;
  /** How long each stage of a model load takes; the next take loads again. */
  loadStageMs: number;
  /** What the load of the speech model fails with. */
  loadFailure: string | undefined;
  routing: { status: string; reason: string } | undefined;
  /** Text that a take claims to have left out. */
  droppedText: string[];
  /** Rows of the catalogue beside the real ones, from the start to the end, for what none of those shows. */
  models: readonly object[];
  /** The free space of the disk, in gigabytes. */
  diskFreeGb: number | undefined;
  /** What the machine has, in gigabytes. */
  memory: { totalGb: number; freeGb: number } | undefined;
  /** A new data folder has no models in it, not even those that come with the service. */
  withoutModels: boolean;
  /** Models whose terms are others than before. */
  changedTerms: string[];
  /** One that the machine hasn't got; without it none is spoken of. */
  graphicsCard: { name: string; utilization: number | null; usedGb: number; totalGb: number } | undefined;
  /** Lock the service: only sessions made with this key may use it. */
  masterKey: string | undefined;
  /** What goes wrong with books: chapters by their place, and the last step with these words. */
  narration: { failingChapters?: number[]; error?: string };
  /** Where devices of the network find this computer, which in a test is never asked for. */
  lanAddresses: string[] | undefined;
  /** Calls reach a phone that keeps to this script, and nobody else, unless it says otherwise. */
  phone: PhoneScript | undefined;
  /** Where the form stands by which voices are shared. */
  submitUrl: string | undefined;
  /** Translations in place of the real ones, by the code of their language: each English text with what stands for it. */
  texts: Readonly<Record<string, Readonly<Record<string, string>>>>;
}

export const usualConditions = (): Conditions => ({
  startDelayMs: 0,
  startOutput: [],
  startExit: undefined,
  listener: undefined,
  rules: [],
  secondsPerCharacter: 0,
  loadStageMs: 0,
  loadFailure: undefined,
  routing: undefined,
  droppedText: [],
  models: [],
  diskFreeGb: undefined,
  memory: undefined,
  withoutModels: false,
  changedTerms: [],
  graphicsCard: undefined,
  masterKey: undefined,
  narration: {},
  lanAddresses: undefined,
  phone: undefined,
  submitUrl: undefined,
  texts: {},
});

/** The rule for a call, counted down when it holds only a few times. */
export function takeRule(conditions: Conditions, method: string, path: string): Rule | undefined {
  const place = `${method} ${path}`;
  const rule = conditions.rules.find(({ on }) => (on.endsWith('*') ? place.startsWith(on.slice(0, -1)) : on === place));
  if (rule?.times !== undefined && --rule.times <= 0)
    conditions.rules = conditions.rules.filter((other) => other !== rule);
  return rule;
}
