/*
 * Lays out reaction tags in a two-column grid, with a translated meaning on the left and the
 * matching items on the right. Neighbouring tags are first gathered into rows by the word after
 * their opening bracket, then the caller's function draws each tag and gets its place in the full
 * list.
 */
import type { ReactNode } from 'react';
import { useTranslation, type PlainKey } from '#page/i18n/index.ts';

const MEANINGS: Readonly<Partial<Record<string, PlainKey>>> = {
  laughter: 'stories.tones.laugh',
  sigh: 'stories.tones.sigh',
  confirmation: 'stories.tones.confirm',
  question: 'stories.tones.question',
  surprise: 'stories.tones.surprise',
  dissatisfaction: 'stories.tones.dissatisfaction',
  breath: 'stories.tones.breath',
};

/**
 * '[sigh]' gives 'sigh'; a tag of another form gives '', which has no meaning to show.
 */
const kindOf = (tag: string) => /^\[([a-z]+)/.exec(tag)?.[1] ?? '';

/** Each row has the reactions that follow one another with the same meaning. */
function rowsOf(tags: readonly string[]) {
  // `first` is the row's start in the full list: if a row starts at 3, its second tag has place 3
  // + 1 = 4. It also serves as the key, because a kind that returns after another one opens a
  // second row.
  const rows: { kind: string; first: number; tags: string[] }[] = [];
  for (const [place, tag] of tags.entries()) {
    const last = rows.at(-1);
    if (last?.kind === kindOf(tag)) last.tags.push(tag);
    else rows.push({ kind: kindOf(tag), first: place, tags: [tag] });
  }
  return rows;
}

interface ReactionRowsProps {
  tags: readonly string[];
  /** Makes the item of a menu. */
  children: (tag: string, place: number) => ReactNode;
}

/** The tags of reactions, which are English in every script, behind what they mean. */
export function ReactionRows({ tags, children }: ReactionRowsProps) {
  const { t } = useTranslation();
  return (
    <div className="grid grid-cols-[auto_minmax(0,1fr)] items-baseline gap-x-2 gap-y-1">
      {rowsOf(tags).map(({ kind, first, tags: alike }) => {
        const meaning = MEANINGS[kind] && t(MEANINGS[kind]);
        // `contents` removes the group's own box, so its label and its items become the cells of
        // the outer grid.
        return (
          <div key={first} role="group" aria-label={meaning} className="contents">
            <span aria-hidden className="ps-1 text-xs text-muted-foreground">
              {meaning}
            </span>
            <div className="flex flex-wrap gap-1">{alike.map((tag, at) => children(tag, first + at))}</div>
          </div>
        );
      })}
    </div>
  );
}
