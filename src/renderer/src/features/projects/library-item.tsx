/*
 * Draws one row of the library, either as a line or as a card, out of the same small parts. Which
 * optional fields the row has decides what they show: a profile brings its picture, and a project
 * makes the name a button. Nothing is kept here: presses go up through the callbacks, and a
 * question that is asked comes back as `question` and is drawn below the row's content.
 */
import { joinFactsInLines } from '#page/i18n/joined.ts';
import { Clock } from 'lucide-react';
import type { ReactNode } from 'react';
import { Disclosure } from '#page/components/disclosure.tsx';
import { Checkbox } from '#page/components/ui/checkbox.tsx';
import { TallRow } from '#page/components/ui/tall-row.tsx';
import { ProfileAvatar } from '#page/components/voices/profile-avatar.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { momentFormat } from '#page/lib/format/formatters.ts';
import { clipTitle } from '#page/lib/format/titles.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { isOnlyOpen, rowIcons, rowLabels, type LibraryRow } from './library-rows.ts';
import { detailsOf } from './row-details.tsx';
import { RowQuestion, type RowQuestionProps } from './row-question.tsx';
import { RowPlayer, RowTools } from './row-tools.tsx';

/** Only the beginning of a long transcript is drawn. */
const SHOWN_CHARS = 160;

export interface LibraryItemProps {
  row: LibraryRow;
  selected: boolean;
  /** At least one row is ticked. */
  selecting: boolean;
  /**
   * Turns off the checkbox and the opening of a project, and is passed on to the row's tools.
   */
  locked: boolean;
  /** Another project is being packed. */
  packing: boolean;
  /** What is asked about this project now. */
  question: RowQuestionProps | null;
  onSelect: (selected: boolean) => void;
  /**
   * Asks for a question and does nothing else: pressing the name gives 'open', and the renaming
   * tool gives 'rename'.
   */
  onAsk: (to: RowQuestionProps['to']) => void;
  onSave: () => void;
  onBundle: () => void;
  onDelete: () => void;
}

function Portrait({ row: { kind, name, profile } }: { row: LibraryRow }) {
  // A voice shows its own picture where the other rows show the icon of their kind.
  if (profile) return <ProfileAvatar name={name} imageUrl={profile.image_url} />;
  const Icon = rowIcons[kind];
  return <Icon aria-hidden className="mx-1 text-icon-muted" />;
}

function Name({ row, locked, onAsk }: Pick<LibraryItemProps, 'row' | 'locked' | 'onAsk'>) {
  const { name, project } = row;
  // The name may be a whole transcript. `truncate` merely hides what doesn't fit, so without this
  // cut all of the text would be in the page.
  const shown = clipTitle(name, SHOWN_CHARS);
  const look = 'block max-w-full truncate font-medium text-page-start';
  // Has to come before the test for a project: the open dub that was never saved has no project to
  // ask about, so its name links to the workspace where it stands. `locked` doesn't hold this link
  // back.
  if (isOnlyOpen(row))
    return (
      <PageLink to="/dub" dir="auto" className={cn(look, 'rounded-sm hover:underline')}>
        {shown}
      </PageLink>
    );
  // What isn't a project can't be opened, so its name is plain text, with a `title` for when it is
  // cut off.
  return project ? (
    <button
      type="button"
      dir="auto"
      disabled={locked}
      className={cn(look, 'rounded-sm hover:underline disabled:opacity-50 disabled:hover:no-underline')}
      onClick={() => onAsk('open')}
    >
      {shown}
    </button>
  ) : (
    <span dir="auto" title={shown} className={look}>
      {shown}
    </span>
  );
}

function SelectBox({ row, selected, locked, onSelect }: Omit<LibraryItemProps, 'selecting' | 'question'>) {
  const { t } = useTranslation();
  // An unsaved dub can't be selected. The empty span keeps the checkbox's place, so that what
  // follows stays in line with the other rows.
  if (isOnlyOpen(row)) return <span className="size-4 shrink-0" />;
  return (
    <Checkbox
      aria-label={t('projects.select_item', { name: clipTitle(row.name) })}
      checked={selected}
      disabled={locked}
      onCheckedChange={onSelect}
    />
  );
}

function When({ at }: { at: number }) {
  const { i18n } = useTranslation();
  // 0 means that the time isn't known. Formatted, it would read as a moment around the start of
  // 1970.
  if (at === 0) return null;
  return (
    <span className="flex items-center gap-1.5">
      <Clock aria-hidden className="size-3.5" />
      {momentFormat(i18n.language).format(at)}
    </span>
  );
}

/** What it is, and what is known of it; each thing once. */
function About({ row: { kind, subtitle } }: { row: LibraryRow }) {
  const { t } = useTranslation();
  // `rowLabels` has no entry for voices, whose subtitle already says what they are, so the label
  // is false for them.
  const label = kind !== 'profiles' && t(rowLabels[kind]);
  // A saved dub without changes has the same text as label and subtitle, and shows it once. With
  // unsaved changes the two differ, and both are shown.
  return <span className="wrap-anywhere">{joinFactsInLines([label, subtitle !== label && subtitle])}</span>;
}

/** As one of a list. */
export function LibraryLine(props: LibraryItemProps) {
  const { t } = useTranslation();
  const { row, selected, selecting, question } = props;
  const details = detailsOf(row);
  // A function, because `Disclosure` supplies something that has to stand inside the row, beside
  // the facts. Without details it is called with null and that place is left out.
  const draw = (line: ReactNode) => (
    <TallRow
      selected={selected}
      selecting={selecting}
      box={<SelectBox {...props} />}
      end={<When at={row.updatedAt} />}
      whose={clipTitle(row.name)}
      tools={<RowTools {...props} onRename={() => props.onAsk('rename')} />}
      last={<RowPlayer row={row} />}
    >
      <Portrait row={row} />
      <span className="min-w-0 flex-1">
        <Name {...props} />
        <span className="flex min-w-0 flex-wrap items-center gap-x-3 text-xs text-muted-foreground">
          <About row={row} />
          {line && <span className="-my-1 flush-start shrink-0 [--pad:0.5rem]">{line}</span>}
        </span>
      </span>
    </TallRow>
  );
  return (
    <>
      {details ? (
        <Disclosure label={t(details.label)} size="xs" row={draw} className="border-b ps-18 pe-3">
          <div className="max-w-2xl py-3">{details.content}</div>
        </Disclosure>
      ) : (
        draw(null)
      )}
      {question && (
        <div className="border-b px-2.5 py-3">
          <RowQuestion {...question} />
        </div>
      )}
    </>
  );
}

/** As one of several side by side. */
export function LibraryCard(props: LibraryItemProps) {
  const { t } = useTranslation();
  const { row, selected, selecting, question } = props;
  // When there are no details, the whole disclosure is left out, so nothing on the card unfolds.
  const details = detailsOf(row);
  // `selected || undefined` removes the attribute from a card that isn't selected. React would
  // write false out as text, and the `data-selected:` style would match it all the same. The
  // checkbox loses `on-pointing` once any row is ticked.
  return (
    <div
      data-selected={selected || undefined}
      className="pointable flex min-h-32 flex-col gap-1 rounded-lg border bg-card p-3 transition-colors data-selected:bg-secondary"
    >
      <div className="flex h-7 items-center gap-1">
        <Portrait row={row} />
        <span role="group" aria-label={clipTitle(row.name)} className="ms-auto flex items-center">
          <span className="flex items-center on-pointing">
            <RowTools {...props} onRename={() => props.onAsk('rename')} />
          </span>
          <span className={cn('ms-2 flex', !selecting && 'on-pointing')}>
            <SelectBox {...props} />
          </span>
        </span>
      </div>
      <Name {...props} />
      <span className="flex min-w-0 text-xs text-muted-foreground">
        <About row={row} />
      </span>
      {details && (
        <Disclosure label={t(details.label)} size="xs">
          <div className="py-2">{details.content}</div>
        </Disclosure>
      )}
      <span className="mt-auto flex h-6 items-center justify-between text-xs text-muted-foreground tabular-nums">
        <When at={row.updatedAt} />
        <RowPlayer row={row} />
      </span>
      {question && <RowQuestion {...question} />}
    </div>
  );
}
