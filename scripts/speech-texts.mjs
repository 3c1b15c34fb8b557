import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseSync, Visitor } from 'vite';

/** The service itself, and what it says with others. */
const FOLDERS = ['speech-service', 'src/shared/utils'].map((folder) => join(import.meta.dirname, '..', folder));

/** What marks a text that people read, in `speech-service/texts.ts`. */
const MARKS = new Set(['say', 'phrase']);

/** A text as it stands in the code; undefined for what is only known once it runs. */
const textOf = (node) =>
  node?.type === 'TemplateLiteral' && node.expressions.length === 0
    ? node.quasis[0].value.cooked
    : node?.type === 'Literal' && typeof node.value === 'string'
      ? node.value
      : undefined;

/** Every English text that the speech service says to people, once, in the order of its files. */
export function speechTexts() {
  const texts = new Set();
  const visitor = new Visitor({
    CallExpression({ callee, arguments: [english] }) {
      const text = MARKS.has(callee.name) ? textOf(english) : undefined;
      if (text !== undefined) texts.add(text);
    },
  });
  for (const folder of FOLDERS) {
    const names = readdirSync(folder, { recursive: true }).filter((name) => name.endsWith('.ts'));
    for (const name of names.toSorted((one, other) => (one < other ? -1 : 1))) {
      const file = join(folder, name);
      visitor.visit(parseSync(file, readFileSync(file, 'utf8')).program);
    }
  }
  return [...texts];
}
