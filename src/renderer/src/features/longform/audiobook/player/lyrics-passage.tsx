import { Fragment, memo, useLayoutEffect, useRef, type RefObject } from 'react';
import { showInBox } from '#page/lib/layout/scroll-box.ts';
import type { TimedChapter, TimedWord } from '#page/lib/longform/lyrics-timeline.ts';
import type { Passage } from './passages.ts';

interface LyricsPassageProps {
  passage: Passage;
  words: readonly TimedWord[];
  /** The chapter that it begins. */
  chapter: TimedChapter | undefined;
  title: string;
  /** The place among all words of the one that is heard; words before it are spoken. */
  active: number;
  onSeek: (seconds: number) => void;
}

/**
 * Only the marks of the words change while a book plays, and those by hand: drawing all words again for each next one
 * would cost more the longer the chapter is.
 */
export const LyricsPassage = memo(function LyricsPassage({
  passage,
  words,
  chapter,
  title,
  active,
  onSeek,
}: LyricsPassageProps) {
  const text = useRef<HTMLParagraphElement>(null);
  const marked = useRef({ passage, spoken: 0 });
  const { first, end } = passage;
  // Words before this place are spoken, and the one before that place is the active one, if it is in here.
  const spoken = Math.min(Math.max(active + 1 - first, 0), end - first);
  const current = active >= first && active < end ? active - first : -1;

  useLayoutEffect(() => {
    const buttons = text.current!.children;
    const before = marked.current.passage === passage ? marked.current.spoken : 0;
    const last = text.current!.querySelector('[data-active-word]');
    last?.removeAttribute('data-active-word');
    last?.removeAttribute('aria-current');
    for (let at = Math.min(before, spoken); at < Math.max(before, spoken); at++)
      buttons[at]!.toggleAttribute('data-spoken', at < spoken);
    marked.current = { passage, spoken };
    const word = buttons[current] as HTMLElement | undefined;
    if (!word) return;
    word.setAttribute('data-active-word', '');
    word.setAttribute('aria-current', 'true');
    showInBox(word);
  }, [passage, spoken, current]);

  return (
    <section className="grid grid-cols-[14rem_minmax(0,1fr)] gap-x-8 pb-4 @max-[50rem]:grid-cols-1">
      <div>
        {chapter && (
          <button
            type="button"
            className="sticky top-0 min-h-8 max-w-full cursor-default truncate rounded-sm text-start font-medium hover:text-primary-ink"
            title={title}
            onClick={() => onSeek(chapter.start)}
          >
            <bdi>{title}</bdi>
          </button>
        )}
      </div>
      <Words text={text} words={words} first={first} end={end} onSeek={onSeek} />
    </section>
  );
});

interface WordsProps extends Pick<LyricsPassageProps, 'words' | 'onSeek'> {
  text: RefObject<HTMLParagraphElement | null>;
  first: number;
  end: number;
}

const Words = memo(function Words({ text, words, first, end, onSeek }: WordsProps) {
  return (
    <p
      ref={text}
      dir="auto"
      className="text-lg text-page-start text-muted-foreground [&>[data-active-word]]:bg-primary [&>[data-active-word]]:text-primary-foreground [&>[data-spoken]:not([data-active-word])]:text-foreground"
    >
      {words.slice(first, end).map(({ text: word, start }, at) => (
        // oxlint-disable-next-line react/no-array-index-key -- a word has nothing else of its own
        <Fragment key={at}>
          <button
            type="button"
            tabIndex={-1}
            className="-mx-0.5 cursor-default rounded-sm px-0.5"
            onClick={() => onSeek(start)}
          >
            {word}
          </button>{' '}
        </Fragment>
      ))}
    </p>
  );
});
