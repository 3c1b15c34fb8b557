import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { fieldsOf, isRecord } from '#shared/utils/parse-record.ts';
import { sameJson } from '#shared/utils/same-json.ts';
import { readDraft, writeDraft } from '../storage/local-store.ts';
import { parseDesignDraft, type DesignDraft } from './design-draft.ts';

interface DesignAside {
  draft: DesignDraft;
  language: string;
  /** Its script gave way as well. */
  withScript: boolean;
}

interface DesignsAside {
  designs: readonly DesignAside[];
  /** What was put in a design's place and is kept elsewhere, such as an earlier take: untouched it needn't be here. */
  known: DesignDraft | null;
}

const MOST = 10;

function readKept(): DesignsAside {
  const { designs, known } = fieldsOf(readDraft('designs-aside'));
  const parse = (draft: unknown) => parseDesignDraft(JSON.stringify(draft));
  return {
    designs: (Array.isArray(designs) ? designs : []).filter(isRecord).map(({ draft, language, withScript }) => ({
      draft: parse(draft),
      language: typeof language === 'string' ? language : 'Auto',
      withScript: withScript === true,
    })),
    known: isRecord(known) ? parse(known) : null,
  };
}

/** The voices that were being designed when another took their place, the last one last. */
const store = createStore<DesignsAside>(readKept);

export const useDesignAside = (): DesignAside | undefined => useStore(store, ({ designs }) => designs.at(-1));

function keep(aside: DesignsAside): void {
  store.setState(aside, true);
  writeDraft('designs-aside', aside);
}

/** Whether something of it is nowhere else. */
const isUnsaved = ({ text, description, picks, profileId }: DesignDraft, next: DesignDraft) =>
  (profileId === null && (description.trim() !== '' || Object.keys(picks).length > 0)) ||
  (text.trim() !== '' && text !== next.text);

export function setDesignAside(design: Omit<DesignAside, 'withScript'>, next: DesignDraft, isKnown: boolean): void {
  const { designs, known } = store.getState();
  const { draft } = design;
  const isLost = isUnsaved(draft, next) && !sameJson(draft, known);
  keep({
    designs: isLost ? [...designs, { ...design, withScript: draft.text !== next.text }].slice(-MOST) : designs,
    known: isKnown ? next : null,
  });
}

/** Takes the last one away, to go on with it or because nobody wants it. */
export function dropDesignAside(): DesignAside | undefined {
  const { designs, known } = store.getState();
  keep({ designs: designs.slice(0, -1), known });
  return designs.at(-1);
}
