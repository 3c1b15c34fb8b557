import { without, type FindEnglish } from './english.ts';
import type { Seen } from './inspect.ts';

/** Collects what was found, and tells each thing once: where it first showed, at which widths. */
export class Report {
  readonly #pages = new Map<string, Map<string, Set<number>>>();
  readonly #heard = new Set<string>();
  readonly #known = new Map<string, { page: string; line: string }>();

  readonly #findEnglish: FindEnglish;
  readonly #own: readonly string[];

  constructor(findEnglish: FindEnglish, own: readonly string[]) {
    this.#findEnglish = findEnglish;
    this.#own = own;
  }

  /** Whether anything is said that hasn't been seen before. */
  hasNews({ said }: Seen): boolean {
    const before = this.#heard.size;
    for (const text of said) this.#heard.add(text);
    return this.#heard.size > before;
  }

  /** Texts that show in no place of their own. */
  hear(page: string, said: string[]): void {
    this.add(page, 0, { said, badly: [], sideways: [] });
  }

  add(page: string, width: number, { said, badly, sideways }: Seen): void {
    const note = (fault: string, text: string, kind = text) => {
      // What stands in the frame of every page, or in every row of a list, is told with the first one.
      const known = this.#known.get(fault + kind);
      const line = known?.line ?? `${fault}: ${text.length > 160 ? `${text.slice(0, 160)}…` : text}`;
      const first = known?.page ?? page;
      this.#known.set(fault + kind, { page: first, line });
      const found = this.#pages.get(first) ?? new Map<string, Set<number>>();
      this.#pages.set(first, found);
      found.set(line, (found.get(line) ?? new Set()).add(width));
    };
    for (const text of said) for (const words of this.#findEnglish(text)) note('English', words);
    // Long names are cut in every language.
    for (const { fault, text, kind } of badly)
      if (fault !== 'cut' || /\p{L}{2}/u.test(without(text, this.#own))) note(fault, text, kind);
    for (const { text } of sideways) note('scrolls sideways', text);
  }

  text(): string {
    const pages = [...this.#pages].map(([page, found]) => {
      const lines = [...found].map(
        ([line, widths]) => `  ${line}${widths.size < 3 && !widths.has(0) ? `  [${[...widths].join(', ')}]` : ''}`,
      );
      return [page, ...lines.toSorted()].join('\n');
    });
    const count = [...this.#pages.values()].reduce((sum, found) => sum + found.size, 0);
    return count === 0 ? 'Nothing to mend.\n' : `${pages.join('\n\n')}\n\n${count} things to mend.\n`;
  }
}
