/*
 * Draws one line with its text field and, unless it is a chapter title, its chips, tools and
 * sound. Typing goes to the board as a patch of the text, while keys that mean something for the
 * whole story go there as commands. Tokens from the chips are typed into the field at its caret.
 * The block registers its field with the board under the line's id, and memo spares it a render
 * when its parent passes the same line and number.
 */
import { memo, useLayoutEffect } from 'react';
import { ScriptField } from '#page/components/script-field.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { useOwnText } from '#page/lib/hooks/use-own-text.ts';
import { speakerOf } from '#page/lib/longform/cast.ts';
import type { StoryTrack } from '#page/lib/longform/draft.ts';
import { typeInto } from '#page/speech/composer/type-over.ts';
import { isChapterLine } from '#shared/utils/manuscript/chapters.ts';
import { isUndo } from '../../shared/own-past.ts';
import { useStoryBoard } from '../story-board.ts';
import { LineActions } from './line-actions.tsx';
import { LinePreview } from './line-preview.tsx';
import { lineCommand } from './line-keys.ts';
import { SpeakerChip } from './speaker-chip.tsx';
import { applyInlineVoice, insertStoryToken, type Insertion } from './story-tokens.ts';
import { ToneChip } from './tone-chip.tsx';
import { VoiceChip } from './voice-chip.tsx';

/** One line of a story: its words, and below them who says them, and how. */
export const StoryBlock = memo(function StoryBlock({ line, number }: { line: StoryTrack; number: number }) {
  const { t } = useTranslation();
  const { cast, disabled, firstId, commands } = useStoryBoard();
  const { id, text } = line;
  // Read from the words themselves, so typing can turn a line into a title and back.
  const heading = isChapterLine(text);
  const speaker = cast.find((one) => one.id === speakerOf(line))?.name ?? t('stories.speakerNone');
  const name = t('common.named', { action: t(heading ? 'stories.chapterHeading' : 'clone.text_label'), name: number });
  const { field, noteTyped } = useOwnText(text);
  // A layout effect, so that the board has the field before the browser paints. The cleanup takes
  // it away again when the block leaves the list or gets another id.
  useLayoutEffect(() => {
    commands.register(id, field.current);
    return () => commands.register(id, null);
  }, [commands, id, field]);

  /** Typed, so that Ctrl+Z takes it back. */
  function type({ text: added, start, end, caret }: Insertion) {
    if (!field.current) return;
    typeInto(field.current, added, start, end);
    // The caret counts from the start of the insertion. A pause put at 5 in 'Hello there' is 13
    // characters with the blank before it, so the caret lands at 18.
    field.current.setSelectionRange(start + caret, start + caret);
  }
  const insert = (token: string) => {
    if (field.current) type(insertStoryToken(text, field.current.selectionStart, token));
  };
  // A function and not a value, because selecting text causes no render here. It has to be asked
  // at the moment it matters.
  const isPartSelected = () => field.current?.selectionStart !== field.current?.selectionEnd;
  const speakAs = (profileId: string) => {
    // With nothing selected, start and end are equal and just the voice mark is typed at the
    // caret.
    if (field.current)
      type(applyInlineVoice(text, field.current.selectionStart, field.current.selectionEnd, profileId));
  };

  const words = (
    <ScriptField
      ref={field}
      disabled={disabled}
      aria-label={heading ? name : `${name}, ${speaker}`}
      placeholder={t('stories.linePlaceholder')}
      className={cn(heading && 'text-xl font-semibold')}
      onChange={({ target }) => {
        // Noted before the update, which brings the same text back as a prop.
        noteTyped(target.value);
        commands.update(id, { text: target.value });
      }}
      onKeyDown={(event) => {
        // Comes before the other keys. If there is no removal to take back, the key press goes on
        // and the field can undo its own typing.
        if (isUndo(event) && commands.undoRemoval()) return event.preventDefault();
        const wanted = lineCommand(event);
        // Keys without a meaning for the story keep what the browser does with them, such as
        // moving the caret within a line of several rows.
        if (!wanted) return;
        event.preventDefault();
        commands.run(id, wanted);
      }}
    />
  );
  // A title isn't spoken, so it has no chips and no sound, and its tools get no onInsert.
  if (heading)
    return (
      <div data-slot="story-line" data-line={id} className={cn('pointable relative pb-3', id !== firstId && 'pt-8')}>
        <div className="pe-24">{words}</div>
        <LineActions line={line} className="absolute end-0 bottom-3.5" />
      </div>
    );
  return (
    <div data-slot="story-line" data-line={id} className="pointable pb-5">
      {words}
      <div className="flex items-center gap-1">
        <div className="-ms-2 flex min-w-0 flex-1 items-center gap-1">
          <SpeakerChip line={line} />
          <VoiceChip line={line} isPartSelected={isPartSelected} onInline={speakAs} />
          <ToneChip line={line} onInsert={insert} />
        </div>
        <LineActions line={line} onInsert={insert} />
      </div>
      <LinePreview id={id} />
    </div>
  );
});
