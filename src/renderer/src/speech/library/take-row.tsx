/*
 * Draws one take of the history as a LibraryRow, with tools to play, star, reuse and delete it. It
 * keeps no state: what it shows is worked out from the take and the flags given, and each press
 * goes back to the list through a callback. Title, second line and tooltip are built from the same
 * few facts in differing detail.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { History, RotateCcw, Star, Trash2 } from 'lucide-react';
import { PlayInDockButton } from '#page/components/media/play-in-dock-button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { audioUrl } from '#page/lib/api/sound-addresses.ts';
import { formatClock } from '#page/lib/audio/format-clock.ts';
import { cn } from '#page/lib/cn.ts';
import { formatMoment, formatRelative } from '#page/lib/format/relative-time.ts';
import { clipTitle, displayTitle } from '#page/lib/format/titles.ts';
import { onFirstClick } from '#page/lib/on-first-click.ts';
import { takePlaybackKind, takeSource } from '#page/lib/takes/now-playing.ts';
import type { HistoryTake } from '#shared/wire/takes.ts';
import { kindOfTake, speechKinds } from '../speech-kinds.ts';
import { LibraryRow, RowTool } from './library-row.tsx';

interface TakeRowProps {
  item: HistoryTake;
  /** Its details show on the page. */
  open: boolean;
  /** The saved voice that speaks. */
  voice: string | undefined;
  /** Others look the same in the list: who speaks, and when it was made, stands below its title. */
  dated: boolean;
  /**
   * Runs on a press of the row itself. The tools are siblings of that button, not inside it, so
   * pressing one does not open the take as well.
   */
  onOpen: () => void;
  onStar: () => void;
  onReuse: () => void;
  /**
   * Reached through onFirstClick, not directly.
   */
  onDelete: () => void;
}

export function TakeRow({ item, open, voice, dated, onOpen, onStar, onReuse, onDelete }: TakeRowProps) {
  const { t, i18n } = useTranslation();
  const { id, text, mode, audio_path, duration_seconds, created_at } = item;
  // Made a plain boolean, since it also serves as aria-pressed, where a missing value would drop
  // the attribute.
  const starred = Boolean(item.starred);
  // A take without a known kind is named after the clone workspace.
  const { title: workspace } = speechKinds[kindOfTake(item) ?? 'clone'];
  // Of a converted recording the words may be unknown.
  const title = displayTitle(text) || t(workspace);
  // False for a row that needs no second line, which also keeps that line from being drawn. The
  // moment is what tells apart takes that begin alike and have the same voice.
  const origin = dated && joinFacts([voice, formatMoment(created_at, i18n.language)]);
  // The tooltip carries the full text, which the row itself cuts off. Without a voice name the
  // workspace stands in, and an unknown length is written as zero.
  const about = [
    text,
    voice ?? t(workspace),
    formatClock(duration_seconds ?? 0),
    formatRelative(created_at, i18n.language),
  ];
  // The --tools width is the room that LibraryRow leaves at the row's end while the tools show, so
  // it has to grow if a tool is added. Without a sound file the play button is left out.
  return (
    <LibraryRow
      chosen={open}
      whose={joinFacts([clipTitle(title), origin])}
      title={joinFacts(about)}
      className="[--tools:6.75rem]"
      onClick={onOpen}
      tools={
        <>
          {audio_path && (
            <PlayInDockButton
              src={audioUrl(audio_path)}
              source={takeSource(id)}
              title={title}
              kind={takePlaybackKind(mode)}
              duration={duration_seconds}
            />
          )}
          <RowTool
            label={starred ? t('clone.history_unstar') : t('clone.history_star')}
            className={cn(starred && 'text-warning')}
            aria-pressed={starred}
            onClick={onStar}
          >
            <Star className={cn(starred && 'fill-current')} />
          </RowTool>
          <RowTool label={t('clone.history_reuse')} onClick={onReuse}>
            <RotateCcw />
          </RowTool>
          <RowTool
            label={t('clone.history_delete')}
            // The next take moves under the pointer: a double click must not delete that one, too.
            onClick={onFirstClick(onDelete)}
          >
            <Trash2 />
          </RowTool>
        </>
      }
    >
      {starred ? <Star aria-hidden className="fill-current text-warning!" /> : <History aria-hidden />}
      <span className="grid min-w-0 flex-1 leading-tight">
        <span dir="auto" className="truncate text-page-start">
          {title}
        </span>
        {origin && <span className="truncate text-xs leading-tight text-muted-foreground tabular-nums">{origin}</span>}
      </span>
    </LibraryRow>
  );
}
