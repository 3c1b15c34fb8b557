import { without, type FindEnglish } from './english.ts';
import type { Seen } from './inspect.ts';

/** Collects what was found, and tells each thing once: where it first showed, at which widths. */
export class Report {
  readonly #pages = new Map<string, Map<string, Set<number>>>();
  readonly #heard = new Set<string>();
  readonly #known = new Map<string, { page: string; line: string }>();

  readonly #languages: ReadonlyMap<string, FindEnglish>;
  readonly #own: readonly string[];

  constructor(languages: ReadonlyMap<string, FindEnglish>, own: readonly string[]) {
    this.#languages = languages;
    this.#own = own;
  }

  /** Whether anything is said that hasn't been seen before, but for figures and what people wrote. */
  hasNews({ said }: Seen): boolean {
    const before = this.#heard.size;
    for (const text of said) this.#heard.add(without(text, this.#own).replaceAll(/[\d.,:]+/g, '#'));
    return this.#heard.size > before;
  }

  /** Texts that show in no place of their own. */
  hear(page: string, language: string, said: string[]): void {
    this.add(page, 0, language, { said, badly: [], sideways: [] });
  }

  /** Tells whether anything of it is new. */
  add(page: string, width: number, language: string, { said, badly, sideways }: Seen): boolean {
    const before = this.#known.size;
    const tongue = this.#languages.size > 1 ? `${language}, ` : '';
    const note = (fault: string, text: string, kind = text) => {
      // What stands in the frame of every page, or in every row of a list, is told with the first one.
      const key = tongue + fault + kind;
      const known = this.#known.get(key);
      const line = known?.line ?? `${tongue}${fault}: ${text.length > 160 ? `${text.slice(0, 160)}…` : text}`;
      const first = known?.page ?? page;
      this.#known.set(key, { page: first, line });
      const found = this.#pages.get(first) ?? new Map<string, Set<number>>();
      this.#pages.set(first, found);
      found.set(line, (found.get(line) ?? new Set()).add(width));
    };
    for (const text of said) for (const words of this.#languages.get(language)!(text)) note('English', words);
    // Long names are cut in every language.
    for (const { fault, text, kind } of badly)
      if (fault !== 'cut' || /\p{L}{2}/u.test(without(text, this.#own))) note(fault, text, kind);
    for (const { text } of sideways) note('scrolls sideways', text);
    return this.#known.size > before;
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
