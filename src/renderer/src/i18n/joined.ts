import { i18n } from './index.ts';
import { listComma } from '#shared/utils/list-comma.ts';
import { isolate } from '#page/lib/format/isolate.ts';

type Part = string | number | false | null | undefined;

const joined = (parts: readonly Part[], mark: string) =>
  parts
    .filter(Boolean)
    .map((part) => isolate(String(part)))
    .join(mark);

/** Things of one kind, to be read: "Spanish, French". */
export const joinList = (things: readonly Part[]): string => joined(things, listComma(i18n.language));

/** What is known of one thing: "Built-in Voice · 0:57". */
export const joinFacts = (facts: readonly Part[]): string => joined(facts, ' · ');

/** The same for a text that may take several lines: none of them begins with the dot. */
export const joinFactsInLines = (facts: readonly Part[]): string => joinFacts(facts).replaceAll(' · ', '\u00a0· ');

/** From one thing to the next, the way the page runs. */
export const joinWay = (stops: readonly Part[]): string => joined(stops, document.dir === 'rtl' ? ' ← ' : ' → ');
