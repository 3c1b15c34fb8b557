import { Fragment, useEffect, useRef, type ReactNode } from 'react';
import type { TaughtWord } from '#shared/wire/taught-words.ts';
import { WordRow } from './word-row.tsx';

interface WordListProps {
  words: readonly TaughtWord[];
  busy: boolean;
  /** What went wrong with a word, to show below it. */
  failureAt: (id: string) => ReactNode;
  onEnable: (word: TaughtWord, enabled: boolean) => void;
  onForget: (word: TaughtWord) => void;
}

export function WordList({ words, busy, failureAt, onEnable, onForget }: WordListProps) {
  /** The title that gets the focus once the word that has it is gone. */
  const heir = useRef('');
  useEffect(() => {
    if (document.activeElement === document.body) document.getElementById(heir.current)?.focus();
    heir.current = '';
  }, [words.length]);
  return words.map((word, at) => (
    <Fragment key={word.id}>
      <WordRow
        word={word}
        busy={busy}
        onEnable={(enabled) => onEnable(word, enabled)}
        onForget={() => {
          heir.current = `pronunciation-${(words[at + 1] ?? words[at - 1])?.id ?? 'add'}`;
          onForget(word);
        }}
      />
      {failureAt(word.id)}
    </Fragment>
  ));
}
