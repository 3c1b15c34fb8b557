/*
 * Shows a bell with a count and a popover that lists longform work, downloads and system notes.
 * The three sources are read through their hooks on every render; the count, the colour of the
 * badge and the spoken summary are all derived from them, and the only state kept here is whether
 * the popover is open. A click on a note closes the popover, runs the action from noteAction and
 * then fetches the notes again.
 */
import { Bell } from 'lucide-react';
import { useState } from 'react';
import { RetryButton } from '#page/components/retry-button.tsx';
import { SignedText } from '#page/components/signed-text.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '#page/components/ui/popover.tsx';
import { toast } from '#page/lib/toast.ts';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { cn } from '#page/lib/cn.ts';
import { withoutSign } from '#page/lib/format/sign.ts';
import { longformActivityStatus, useLongformActivity } from '#page/lib/longform/longform-activity.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { DownloadActivityList, useDownloadActivity } from './download-activity.tsx';
import { LongformActivityCard } from '#page/components/longform/activity-card.tsx';
import type { SystemNote } from '#shared/wire/system-info.ts';
import { SystemNoteRow } from './system-note-row.tsx';
import { noteAction, useSystemNotes } from './system-notes.ts';

/**
 * The highest number the badge spells out: 9 shows as "9", 10 as "9+".
 */
const MOST_COUNTED = 9;

/** The bell: all that goes on or went wrong while the eyes were elsewhere. */
export function SystemNotifications({ enabled }: { enabled: boolean }) {
  const { t } = useTranslation();
  const pages = usePages();
  const [open, setOpen] = useState(false);
  const longform = useLongformActivity();
  const downloads = useDownloadActivity();
  const { notes, waiting, failed, refresh, dismiss } = useSystemNotes(enabled);

  // Longform work counts as one, however much it holds: two notes, one download and a running
  // longform job make 4.
  const count = notes.length + downloads.items.length + (longform ? 1 : 0);
  // Turns the badge to the alarm colour. Three download items with only two active mean that one
  // has stopped being active, which is enough; otherwise it takes a note of level error.
  const alarming = downloads.items.length > downloads.active || notes.some(({ level }) => level === 'error');
  // The text for when there is nothing to list. The order matters: a disabled query comes first,
  // and a failure is named before loading, so "all clear" appears only once an answer has arrived.
  const quiet = !enabled
    ? t('modelSettings.unavailable')
    : failed
      ? t('common.error')
      : waiting
        ? t('preferences.loading')
        : t('logs.all_clear');
  // One phrase for each thing worth telling, in the order of the popover. Parts that don't apply
  // come out as false or empty and are filtered away, so the joined text has no stray separators.
  const news = [
    longform &&
      `${t(longform.mode === 'stories' ? 'nav.stories' : 'audiobook.title')}: ${longformActivityStatus(t, longform)}`,
    downloads.active > 0 && t('modelInstall.activeCount', { count: downloads.active }),
    ...downloads.items
      .filter(({ view }) => view.stage === 'failed')
      .map(({ name }) => `${name}: ${t('modelInstall.failed')}`),
    ...notes.map(({ title, message }) => title || message),
  ].filter(Boolean);
  // Serves as the accessible name of both the bell and the popover. The badge is hidden from
  // screen readers, so this text has to carry the news by itself.
  const summary = news.join('. ') || withoutSign(quiet);

  // Returns null where the note has no action to run, and the row then draws plain text instead of
  // a button.
  const opener = (note: SystemNote) => {
    const act = noteAction(note, pages);
    if (!act) return null;
    return () => {
      setOpen(false);
      // The notes are fetched again only after the action has succeeded, since it may have settled
      // the note on the backend. If it fails, the error goes to a toast, because the popover is
      // closed by then.
      act().then(refresh, (error: unknown) => void toast.error(describeError(error)));
    };
  };
  return (
    <Popover open={open} onOpenChange={(next) => setOpen(next)}>
      <PopoverTrigger
        render={
          <Button
            variant="ghost"
            size="icon-sm"
            className="relative text-muted-foreground hover:text-foreground"
            aria-label={summary}
          >
            <Bell aria-hidden />
            {count > 0 && (
              <span
                aria-hidden
                className={cn(
                  'absolute -end-1 -top-1 grid h-4 min-w-4 place-items-center rounded-full px-1 text-[0.625rem] leading-none font-semibold tabular-nums',
                  alarming ? 'bg-destructive-foreground text-background' : 'bg-primary text-primary-foreground',
                )}
              >
                {count > MOST_COUNTED ? `${MOST_COUNTED}+` : count}
              </span>
            )}
          </Button>
        }
      />
      <PopoverContent aria-label={summary} align="end" className="max-h-[min(28rem,calc(100dvh-2rem))] w-88">
        <LongformActivityCard />
        <DownloadActivityList {...downloads} />
        {count === 0 && !failed && (
          <p className="text-muted-foreground">
            <SignedText text={quiet} />
          </p>
        )}
        {failed && (
          <p role="alert" className="flex items-center justify-between gap-2">
            {t('common.error')}
            <RetryButton onClick={refresh} />
          </p>
        )}
        {notes.length > 0 && (
          <ul className="grid gap-2">
            {notes.map((note) => (
              <SystemNoteRow key={note.id} note={note} onOpen={opener(note)} onDismiss={() => dismiss(note.id)} />
            ))}
          </ul>
        )}
      </PopoverContent>
    </Popover>
  );
}
