import { flatten, type Texts } from './catalogue-texts.ts';

const FORM = /_(zero|one|two|few|many|other)$/;
const PLACEHOLDER = /\{\{[^}]*\}\}/g;
/** What stands for itself in every language: markup of scripts, tags, variables, switches, commands in code marks. */
const LITERAL = /\[voice:|\[\/?[a-z]+(?: [\d.]+s)?\]|<[^>]*>|&\w+;|`[^`]*`|\b[A-Z]+(?:_[A-Z]+)+\b|(?<!\w)--[a-z]+/g;
/** Shown to people as it stands, so it is in a text on purpose only. */
export const MARKUP = /<[^>]*>|&\w+;|\*\*|\$t\(/g;

/** Plural forms that a language uses for a single number, which they may say in words: "none", "two lines". */
function singleNumbers(rules: Intl.PluralRules): Set<string> {
  const forms = Array.from({ length: 200 }, (_, number) => `_${rules.select(number)}`);
  return new Set(['_zero', ...forms.filter((form) => forms.indexOf(form) === forms.lastIndexOf(form))]);
}

const tokens = (text: string, kind: RegExp) => [...new Set(text.match(kind))].toSorted();

function writingFaults(key: string, text: string): string[] {
  const faults = [
    [!text.trim(), 'is empty'],
    [text !== text.trim(), 'begins or ends with a blank'],
    [/[\n\t]/.test(text) && key !== 'audiobook.script_placeholder', 'holds a line break or a tab'],
    [text.includes('...'), 'has three full stops instead of …'],
    [text !== text.normalize('NFC'), 'is not in composed letters (NFC)'],
    [/\{\{(?!\w+\}\})|(?<!\{\{\w+)\}\}/.test(text), 'has a broken placeholder'],
  ] as const;
  return faults.filter(([found]) => found).map(([, fault]) => `${key} ${fault}`);
}

/**
 * Whatever in a language's texts would show wrongly. Texts that a language lacks are no fault: they show in English.
 * English is checked against itself.
 */
export function catalogueFaults(language: string, catalogue: Texts, english: Texts): string[] {
  const texts = flatten(catalogue);
  const originals = flatten(english);
  const isForm = (key: string) =>
    originals.has(key.replace(FORM, '_one')) && originals.has(key.replace(FORM, '_other'));
  const rules = new Intl.PluralRules(language);
  const categories = new Set(['one', 'other', ...rules.resolvedOptions().pluralCategories]);
  const single = singleNumbers(rules);
  const faults: string[] = [];

  for (const [key, text] of texts) {
    faults.push(...writingFaults(key, text));
    const family = FORM.test(key) && isForm(key);
    const original = originals.get(family ? key.replace(FORM, '_other') : key);
    if (original === undefined) {
      faults.push(`${key} is unknown`);
      continue;
    }
    const wanted = tokens(original, PLACEHOLDER).join(' ');
    const found = tokens(text, PLACEHOLDER).join(' ');
    const inWords = family && single.has(FORM.exec(key)![0]) && found === wanted.replace(/ ?\{\{count\}\}/, '').trim();
    if (found !== wanted && !inWords) faults.push(`${key} has the values "${found}" instead of "${wanted}"`);
    const stray = tokens(text, MARKUP).filter((mark) => !original.includes(mark));
    if (stray.length > 0) faults.push(`${key} has the stray markup ${stray.join(' ')}`);
    const kept = tokens(text, LITERAL);
    const lost = tokens(original, LITERAL).filter((literal) => !kept.includes(literal));
    if (lost.length > 0) faults.push(`${key} lacks ${lost.join(' ')}`);
    if (family)
      for (const category of categories)
        if (!texts.has(key.replace(FORM, `_${category}`))) faults.push(`${key.replace(FORM, '')} lacks _${category}`);
  }
  return [...new Set(faults)];
}
