/*
 * Gives a row its buttons. `RowTools` starts with one tool that suits what the row holds, chosen
 * by `OwnTool`, and adds saving, packing, renaming and deleting where they apply; those four are
 * carried out by the page through callbacks. `OwnTool` and `RowPlayer` act by themselves, going to
 * the voice cloning page, saving a file, showing a folder or playing in the dock. Both test the
 * row's optional parts in a fixed order, and the first that fits decides.
 */
import { FolderSearch, Package, Pencil, RotateCcw, Save, Text, Trash2 } from 'lucide-react';
import type { ReactNode } from 'react';
import { PlayInDockButton } from '#page/components/media/play-in-dock-button.tsx';
import { SaveAudioButton } from '#page/components/media/save-audio-button.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { audioUrl } from '#page/lib/api/sound-addresses.ts';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';
import { tellRevealFailure } from '#page/lib/files/tell-saved.ts';
import { clipTitle } from '#page/lib/format/titles.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { revealExport } from '#page/lib/projects/export-history.ts';
import { takePlaybackKind, takeSource } from '#page/lib/takes/now-playing.ts';
import { preferredTranscript } from '#page/lib/transcripts/transcript-text.ts';
import { speakTranscript } from '#page/speech/composer/speak-transcript.ts';
import { useSpeechKinds } from '#page/speech/use-speech-kinds.ts';
import { chooseCloneVoice } from '#page/speech/voices/choose-clone-voice.ts';
import { renderSource } from './change-rows.ts';
import { isOnlyOpen, type LibraryRow } from './library-rows.ts';
import { SaveFilm } from './save-film.tsx';

interface RowToolsProps {
  row: LibraryRow;
  /**
   * Holds back saving, packing, renaming and deleting; the row's own tool and its player stay
   * usable.
   */
  locked: boolean;
  /** Another project is being packed. */
  packing: boolean;
  onSave: () => void;
  onBundle: () => void;
  onRename: () => void;
  onDelete: () => void;
}

/** What can be done with a row besides opening it. */
export function RowTools({ row, locked, packing, onSave, onBundle, onRename, onDelete }: RowToolsProps) {
  const { t } = useTranslation();
  // Goes into the label, so that a screen reader can tell the same button on two rows apart; the
  // hint names the action alone.
  const name = clipTitle(row.name);
  return (
    <>
      <OwnTool row={row} />
      {row.unsaved && (
        <IconTool
          label={t('common.named', { action: t('common.save'), name })}
          hint={t('common.save')}
          disabled={locked}
          onClick={onSave}
        >
          <Save />
        </IconTool>
      )}
      {row.project && (
        <IconTool
          label={t('common.named', { action: t('mobile.handoff.export'), name })}
          hint={t('mobile.handoff.export')}
          disabled={locked || packing}
          onClick={onBundle}
        >
          <Package />
        </IconTool>
      )}
      {row.project && (
        <IconTool
          label={t('common.named', { action: t('sidebar.rename'), name })}
          hint={t('sidebar.rename')}
          disabled={locked}
          onClick={onRename}
        >
          <Pencil />
        </IconTool>
      )}
      {!isOnlyOpen(row) && (
        <IconTool
          label={t('common.named', { action: t('common.delete'), name })}
          hint={t('common.delete')}
          disabled={locked}
          onClick={onDelete}
        >
          <Trash2 />
        </IconTool>
      )}
    </>
  );
}

/** Goes on with what was made, or shows where it is. */
function OwnTool({ row: { profile, transcript, take, exported, render, film } }: { row: LibraryRow }): ReactNode {
  const { t } = useTranslation();
  const { navigate } = usePages();
  const { isListed, reuseTake } = useSpeechKinds();
  // Prepares first and navigates afterwards, so the voice or text is already chosen when the
  // cloning page opens. Both steps run inside the task, and the navigation is returned to it.
  const speak = (prepare: () => void) =>
    runRendererTask('Open profile in voice cloning', () => {
      prepare();
      return navigate('/clone');
    });
  // A profile comes first: its voice is chosen for the next speech.
  if (profile)
    return (
      <IconTool label={t('clone.select_profile')} onClick={() => speak(() => chooseCloneVoice(profile))}>
        <RotateCcw />
      </IconTool>
    );
  if (transcript)
    return (
      <IconTool
        label={t('clone.text_label')}
        onClick={() => speak(() => speakTranscript(preferredTranscript(transcript), transcript.language))}
      >
        <Text className="turns" />
      </IconTool>
    );
  // What no workspace can make again is saved from here alone.
  if (take && !(isListed(take) && take.text)) {
    // Reached by takes that are not listed or have no text, as `reuseTake` is kept for those with
    // both. The film is preferred to the sound, and a take with neither file gets no button.
    const file = take.video_path ?? take.audio_path;
    return file && <SaveAudioButton iconOnly url={audioUrl(file)} suggestedName={`ondrelle-${file}`} />;
  }
  if (take)
    return (
      <IconTool label={t('clone.history_reuse')} onClick={() => reuseTake(take)}>
        <RotateCcw />
      </IconTool>
    );
  // The last part of the path becomes the file name: "books/one.m4b" gives "one.m4b", and a path
  // without a slash is used whole. `split` returns at least one piece, so the `!` holds.
  if (render)
    return <SaveAudioButton iconOnly url={audioUrl(render.output)} suggestedName={render.output.split('/').at(-1)!} />;
  if (film) return <SaveFilm film={film} />;
  // An export is shown where it was written, not saved again. Nobody waits for the promise, so its
  // failure is caught here and told to the user.
  if (exported)
    return (
      <IconTool
        label={t('clone.reveal')}
        onClick={() => void revealExport(exported.destination_path).catch(tellRevealFailure)}
      >
        <FolderSearch />
      </IconTool>
    );
  // A row with none of these, such as a plain project, has no tool of its own.
  return null;
}

/**
 * Plays a take or a finished book in the dock, with a source built from its id, by which the sound
 * can be told from others there. Rows without either get null.
 */
export function RowPlayer({ row: { name, take, render } }: { row: LibraryRow }): ReactNode {
  // Asks for the sound file and not just the take, so a take that has none gets no play button.
  if (take?.audio_path)
    return (
      <PlayInDockButton
        src={audioUrl(take.audio_path)}
        source={takeSource(take.id)}
        title={name}
        kind={takePlaybackKind(take.mode)}
        duration={take.duration_seconds}
      />
    );
  // Whatever is not a story plays as an audiobook.
  if (render)
    return (
      <PlayInDockButton
        src={audioUrl(render.output)}
        source={renderSource(render.job_id)}
        title={name}
        kind={render.type === 'story' ? 'story' : 'audiobook'}
        duration={render.duration_s}
      />
    );
  return null;
}
