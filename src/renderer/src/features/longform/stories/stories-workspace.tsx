/*
 * Puts the story editor together: import, the lines or a way to begin, and the recordings for each
 * character. The draft belongs to the parent; changes go up as patches through onChange and come
 * back as props. What the lines share travels down in one memoised board, whose parts are kept
 * stable one by one, so that typing in a line does not redraw its readers through the context.
 */
import { Pilcrow, Plus } from 'lucide-react';
import { useMemo } from 'react';
import { PipelineFailure } from '#page/components/failure/pipeline-failure.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { namedCast } from '#page/lib/longform/cast.ts';
import type { LongformDraft } from '#page/lib/longform/draft.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import { ImportBox } from './import/import-box.tsx';
import { LineList } from './lines/line-list.tsx';
import { useLineCommands } from './lines/use-line-commands.ts';
import { useLinePreviews } from './lines/use-line-previews.ts';
import { NewStory } from './new-story.tsx';
import { StoryBoardContext, type StoryBoard } from './story-board.ts';
import { StoryStems } from './story-stems.tsx';

export interface StoryEditorProps {
  draft: LongformDraft;
  profiles: readonly VoiceProfile[];
  disabled: boolean;
  /** Whether the speech engine is ready. */
  canSynthesize?: boolean;
  /**
   * Takes only the fields that change. A command on the lines sends lines alone and leaves the
   * rest of the draft to the parent.
   */
  onChange: (patch: Partial<LongformDraft>) => void;
  /** Told while something is made here. */
  onBusy?: (busy: boolean) => void;
}

/** A story, line by line. */
export function StoryEditor({ draft, profiles, disabled, canSynthesize = true, onChange, onBusy }: StoryEditorProps) {
  const { t } = useTranslation();
  const { lines, globalSpeed } = draft;
  // Memoised because the board depends on it: a new array on each render would make a new board
  // each time, and with it redraw whatever reads the context.
  const cast = useMemo(() => namedCast(draft.cast, t('stories.speakerNone')), [draft.cast, t]);
  // The arrow function is new on each render, which does no harm: useLineCommands keeps the latest
  // one in a ref and does not rebuild its commands for it.
  const commands = useLineCommands(lines, (next) => onChange({ lines: next }));
  const { previews, failure, dismiss } = useLinePreviews({ draft, profiles, canSynthesize, onBusy });
  // The board gets these two ids in place of the lines. They tell a line whether it stands at an
  // end, and change only when another line comes first or last, not when text is typed.
  const firstId = lines[0]?.id;
  const lastId = lines.at(-1)?.id;
  const board = useMemo<StoryBoard>(
    () => ({ cast, profiles, globalSpeed, disabled, firstId, lastId, commands, previews }),
    [cast, profiles, globalSpeed, disabled, firstId, lastId, commands, previews],
  );
  // The number is one more than the lines that begin with "# ". With "# One", "Hello" and "# Two"
  // there are two such lines, so the new one gets 3. A line that begins with "## " does not count.
  const addChapter = () =>
    commands.add(`# ${t('stories.chapterN', { n: 1 + lines.filter(({ text }) => text.startsWith('# ')).length })}`);

  return (
    <>
      {failure && <PipelineFailure className="sticky top-4 z-10 mb-4" fallback={failure} onDismiss={dismiss} />}
      <ImportBox draft={draft} profiles={profiles} disabled={disabled} onChange={onChange} onBusy={onBusy} />
      {lines.length === 0 ? (
        <NewStory profiles={profiles} disabled={disabled} onChange={onChange} onAdd={() => commands.add()} />
      ) : (
        <StoryBoardContext value={board}>
          <LineList lines={lines} />
          <div className="flex flex-wrap gap-x-2">
            <Button
              variant="ghost"
              className="flush-start text-muted-foreground"
              disabled={disabled}
              onClick={() => commands.add()}
            >
              <Plus aria-hidden />
              {t('stories.addLine')}
            </Button>
            <Button variant="ghost" className="text-muted-foreground" disabled={disabled} onClick={addChapter}>
              <Pilcrow aria-hidden />
              {t('stories.addChapter')}
            </Button>
          </div>
        </StoryBoardContext>
      )}
      <StoryStems draft={draft} profiles={profiles} disabled={disabled || !canSynthesize} onBusy={onBusy} />
    </>
  );
}
