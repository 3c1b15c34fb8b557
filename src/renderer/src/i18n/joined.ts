import { i18n } from './index.ts';
import { isolate } from '#page/lib/format/isolate.ts';

/** Of the languages that have a comma of their own. */
const COMMAS: Readonly<Record<string, string>> = { ar: '، ', ja: '、', zh: '、' };

type Part = string | number | false | null | undefined;

const joined = (parts: readonly Part[], mark: string) =>
  parts
    .filter(Boolean)
    .map((part) => isolate(String(part)))
    .join(mark);

/** Things of one kind, to be read: "Spanish, French". */
export const joinList = (things: readonly Part[]): string =>
  joined(things, COMMAS[i18n.language.split('-', 1)[0]!] ?? ', ');

/** What is known of one thing: "Built-in Voice · 0:57". */
export const joinFacts = (facts: readonly Part[]): string => joined(facts, ' · ');

/** From one thing to the next, the way the page runs. */
export const joinWay = (stops: readonly Part[]): string => joined(stops, document.dir === 'rtl' ? ' ← ' : ' → ');
