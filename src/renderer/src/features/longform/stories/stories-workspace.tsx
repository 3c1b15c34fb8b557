import { Pilcrow, Plus } from 'lucide-react';
import { useMemo } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { LongformDraft } from '#page/lib/longform/draft.ts';
import type { VoiceProfile } from '#page/lib/voices/profile-requests.ts';
import { LineList } from './lines/line-list.tsx';
import { useLineCommands } from './lines/use-line-commands.ts';
import { useLineFields } from './lines/use-line-fields.ts';
import { StoryBoardContext, type StoryBoard } from './story-board.ts';

export interface StoryEditorProps {
  draft: LongformDraft;
  profiles: readonly VoiceProfile[];
  disabled: boolean;
  /** Whether the speech engine is ready. */
  canSynthesize?: boolean;
  onChange: (patch: Partial<LongformDraft>) => void;
  /** Told while something is spoken here. */
  onBusy?: (busy: boolean) => void;
}

/** A story, line by line. */
export function StoryEditor({ draft, profiles, disabled, onChange }: StoryEditorProps) {
  const { t } = useTranslation();
  const { lines, cast, globalSpeed } = draft;
  const fields = useLineFields();
  const { add, update, remove, command } = useLineCommands(lines, fields, (next) => onChange({ lines: next }));
  const firstId = lines[0]?.id;
  const lastId = lines.at(-1)?.id;
  const { register } = fields;
  const board = useMemo<StoryBoard>(
    () => ({ cast, profiles, globalSpeed, disabled, firstId, lastId, register, update, remove, command }),
    [cast, profiles, globalSpeed, disabled, firstId, lastId, register, update, remove, command],
  );
  const chapters = () => lines.filter(({ text }) => text.startsWith('# ')).length;

  if (lines.length === 0)
    return (
      <section className="grid justify-items-start gap-1">
        <h2 className="text-xl font-semibold">{t('stories.newStory')}</h2>
        <p className="text-muted-foreground">{t('stories.emptyText')}</p>
        <Button className="mt-3" disabled={disabled} onClick={() => add()}>
          <Plus aria-hidden />
          {t('stories.addFirst')}
        </Button>
      </section>
    );
  return (
    <StoryBoardContext value={board}>
      <LineList lines={lines} />
      <div className="flex gap-2">
        <Button variant="ghost" className="flush-start text-muted-foreground" disabled={disabled} onClick={() => add()}>
          <Plus aria-hidden />
          {t('stories.addLine')}
        </Button>
        <Button
          variant="ghost"
          className="text-muted-foreground"
          disabled={disabled}
          onClick={() => add(`# ${t('stories.chapterN', { n: chapters() + 1 })}`)}
        >
          <Pilcrow aria-hidden />
          {t('stories.addChapter')}
        </Button>
      </div>
    </StoryBoardContext>
  );
}
