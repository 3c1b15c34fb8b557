/*
 * Draws the chapters as buttons that lead to their headings, and marks the one in which the caret
 * stands. The list comes from the caller and may lag behind the field, so a click parses the
 * field's present text again before it moves there. The offset that was found goes to `onJump`, by
 * which the caller can update the caret and so the marked row.
 */
import { ListTree } from 'lucide-react';
import { useMemo, type RefObject } from 'react';
import { SectionLabel } from '#page/components/section-label.tsx';
import { listRow } from '#page/components/ui/list-row.ts';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { isInCharacters, parseChapterOutline, type ChapterOutlineEntry } from '#page/lib/longform/script-analysis.ts';
import { goToHeading } from './textarea-offset.ts';

interface ChapterOutlineProps {
  chapters: readonly ChapterOutlineEntry[];
  /** Where in the script somebody writes. */
  caret: number;
  textareaRef: RefObject<HTMLTextAreaElement | null>;
  disabled: boolean;
  /** Told where the chapter begins that was jumped to. */
  onJump?: (offset: number) => void;
}

/** Words typed a moment ago have moved the chapters after them. */
const whereNow = (listed: ChapterOutlineEntry, script: string) =>
  parseChapterOutline(script)
    .filter(({ title }) => title === listed.title)
    .toSorted((one, other) => Math.abs(one.start - listed.start) - Math.abs(other.start - listed.start))[0];

/** The chapters of the manuscript, each with a way to it. */
export function ChapterOutline({ chapters, caret, textareaRef, disabled, onJump }: ChapterOutlineProps) {
  const { t, i18n } = useTranslation();
  const number = new Intl.NumberFormat(i18n.language);
  // The last chapter that begins at or before the caret. With starts at 0, 120 and 300, a caret at
  // 150 gives 1. Before the first heading it is -1, and no row is marked. This needs the chapters
  // in the order of the text.
  const here = useMemo(() => chapters.findLastIndex(({ start }) => start <= caret), [chapters, caret]);

  // Among the chapters that now bear the same title, the nearest to the listed offset wins. If two
  // named Night were listed at 500 and 900 and 20 characters have been typed before them, they
  // stand at 520 and 920; a click on the second finds 920, which is 20 away and not 380.
  function jump(listed: ChapterOutlineEntry) {
    const field = textareaRef.current;
    // Falls back to the listed offsets when there is no field, or when the title was changed since
    // and no chapter matches.
    const { start, headingEnd } = (field && whereNow(listed, field.value)) ?? listed;
    if (field) goToHeading(field, start, headingEnd);
    onJump?.(start);
  }
  return (
    <nav
      aria-label={t('audiobook.outline')}
      data-slot="audiobook-chapter-outline"
      className="flex min-h-0 flex-col gap-2 @max-[50rem]:max-h-36"
    >
      <SectionLabel className="min-h-8">
        <ListTree aria-hidden className="turns" />
        {t('audiobook.outline')}
      </SectionLabel>
      {chapters.length === 0 ? (
        <p className="text-muted-foreground">{t('audiobook.outline_empty')}</p>
      ) : (
        <div className="-ms-2 grid min-h-0 auto-rows-max content-start gap-0.5 overflow-y-auto @max-[50rem]:flex @max-[50rem]:flex-wrap">
          {chapters.map((chapter, at) => {
            // A chapter without a title is named by its position, counted from 1.
            const title = chapter.title || t('audiobook.chapter_n', { n: at + 1 });
            return (
              <button
                key={chapter.index}
                type="button"
                title={title}
                aria-label={t('audiobook.jump_chapter', { title })}
                aria-current={at === here || undefined}
                disabled={disabled}
                className={cn(
                  listRow,
                  'grid gap-0 py-1.5 [contain-intrinsic-height:auto_3.25rem] [content-visibility:auto] focus-visible:-outline-offset-2 disabled:opacity-50 @max-[50rem]:min-h-8 @max-[50rem]:w-auto @max-[50rem]:py-1',
                  chapter.words === 0 && 'text-muted-foreground',
                )}
                onClick={() => jump(chapter)}
              >
                <span dir="auto" className="truncate text-page-start">
                  {title}
                </span>
                <span className="text-xs font-normal text-muted-foreground tabular-nums @max-[50rem]:sr-only">
                  {isInCharacters(chapter)
                    ? t('clone.characters', { count: chapter.characters })
                    : t('audiobook.outline_words', { count: chapter.words, words: number.format(chapter.words) })}
                </span>
              </button>
            );
          })}
        </div>
      )}
    </nav>
  );
}
