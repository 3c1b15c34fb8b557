export type Texts = { [key: string]: string | Texts };

const FORMS = ['zero', 'one', 'two', 'few', 'many', 'other'] as const;
/** The families that every language carries in all forms. */
const WHOLE = new Set(['checkpoint.timing_review']);
const FORM = /_(zero|one|two|few|many|other)$/;

/** Every text by its full key, as "namespace.group.key". */
export function flatten(texts: Texts, path = ''): Map<string, string> {
  return new Map(
    Object.entries(texts).flatMap(([key, value]) =>
      typeof value === 'string' ? [[path + key, value] as const] : [...flatten(value, `${path}${key}.`)],
    ),
  );
}

export function nest(texts: Iterable<readonly [string, string]>): Texts {
  const catalogue: Texts = {};
  for (const [path, text] of texts) {
    const steps = path.split('.');
    const last = steps.pop()!;
    let group = catalogue;
    for (const step of steps) group = (group[step] ??= {}) as Texts;
    group[last] = text;
  }
  return catalogue;
}

export interface WantedText {
  /** The English text that it is made from, and its key. */
  english: string;
  source: string;
  /** The key whose text it repeats: no number that people meet asks for this plural form. */
  repeats?: string;
  /** A plural form that a single number asks for. */
  isOneNumber?: boolean;
}

/** Every text of a language's catalogue in its order, by key. */
export function wantedTexts(language: string, english: Texts): Map<string, WantedText> {
  const originals = flatten(english);
  const rules = new Intl.PluralRules(language);
  // Some languages have a form for whole millions and one for fractions alone.
  const met = Array.from({ length: 1000 }, (_, number) => rules.select(number));
  const wanted = new Map<string, WantedText>();
  for (const [key, text] of originals) {
    const family = key.replace(FORM, '');
    const other = `${family}_other`;
    if (family === key || !originals.has(`${family}_one`) || !originals.has(other)) {
      wanted.set(key, { english: text, source: key });
      continue;
    }
    for (const form of FORMS) {
      const name = `${family}_${form}`;
      const known = originals.has(name);
      const isCarried = WHOLE.has(family) || rules.resolvedOptions().pluralCategories.includes(form);
      if (!known && !isCarried) continue;
      const source = known ? name : other;
      // The number that a form is called after may ask for another one: "0 rows", but "1.5 rows" is other again.
      const named = form === 'zero' ? rules.select(0) : form === 'two' ? rules.select(2) : 'other';
      const numbers = form === 'zero' && known ? 1 : met.filter((category) => category === form).length;
      wanted.set(name, {
        english: originals.get(source)!,
        source,
        ...(numbers === 0 && form !== 'other' && { repeats: `${family}_${named}` }),
        ...(numbers === 1 && { isOneNumber: true }),
      });
    }
  }
  return wanted;
}
