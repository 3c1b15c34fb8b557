import type { WorkflowDocument } from './workflow.ts';

/** What earlier versions called a workflow without a name; copies had " copy" behind it. */
export const OLD_PLACEHOLDERS: readonly string[] = ['workflows.untitled', 'Untitled workflow'];

const COPY = ' copy';

export function repairWorkflowName(name: string, untitled: string): string {
  let stem = name;
  let copies = 0;
  for (; stem.endsWith(COPY); copies += 1) stem = stem.slice(0, -COPY.length);
  if (!OLD_PLACEHOLDERS.includes(stem)) return name;
  return copies === 0 ? untitled : `${untitled} (${copies + 1})`;
}

export function duplicateWorkflowName(name: string, documents: readonly WorkflowDocument[]): string {
  const base = name.replace(/ \(\d+\)$/, '');
  const taken = new Set(documents.map((document) => document.name));
  let number = 2;
  while (taken.has(`${base} (${number})`)) number += 1;
  return `${base} (${number})`;
}

/** The documents after the interface's language has changed; the same list when no name follows it. */
export function followLanguage(
  documents: WorkflowDocument[],
  untitled: string,
  previousUntitled: string,
): WorkflowDocument[] {
  const renamed = documents.map((document) => {
    const follows = untitled !== previousUntitled && (document.autoNamed || document.name === previousUntitled);
    const name = follows ? untitled : repairWorkflowName(document.name, untitled);
    if (name === document.name) return document;
    return { ...document, name, autoNamed: document.autoNamed === true || document.name === OLD_PLACEHOLDERS[0] };
  });
  return renamed.some((document, index) => document !== documents[index]) ? renamed : documents;
}
