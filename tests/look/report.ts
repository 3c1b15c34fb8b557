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

  /** Notes what is wrong, and tells whether any of it is new. */
  add(page: string, width: number, language: string, seen: Seen): boolean {
    const before = this.#known.size;
    for (const { key, fault, text } of this.#faults(language, seen)) {
      // What stands in the frame of every page, or in every row of a list, is told with the first one.
      const known = this.#known.get(key);
      const line = known?.line ?? `${fault}: ${text.length > 160 ? `${text.slice(0, 160)}…` : text}`;
      const first = known?.page ?? page;
      this.#known.set(key, { page: first, line });
      const found = this.#pages.get(first) ?? new Map<string, Set<number>>();
      this.#pages.set(first, found);
      found.set(line, (found.get(line) ?? new Set()).add(width));
    }
    return this.#known.size > before;
  }

  /** Whether anything is wrong that hasn't been noted yet. */
  wouldAdd(language: string, seen: Seen): boolean {
    return this.#faults(language, seen).some(({ key }) => !this.#known.has(key));
  }

  #faults(language: string, { said, badly, sideways }: Seen): { key: string; fault: string; text: string }[] {
    const tongue = this.#languages.size > 1 ? `${language}, ` : '';
    const english = said.flatMap(this.#languages.get(language)!);
    return [
      ...english.map((text) => ({ fault: 'English', text, kind: text })),
      // Long names are cut in every language.
      ...badly.filter(({ fault, text }) => fault !== 'cut' || /\p{L}{2}/u.test(without(text, this.#own))),
      ...sideways.map(({ text }) => ({ fault: 'scrolls sideways', text, kind: text })),
    ].map(({ fault, text, kind }) => ({ key: tongue + fault + kind, fault: tongue + fault, text }));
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
