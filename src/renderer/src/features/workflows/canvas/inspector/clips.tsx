/*
 * Adds recordings to a step and removes them from it. The files are saved first under fresh ids,
 * and only then do their descriptions enter the step's `media`, so a clip whose saving failed is
 * not listed there. `ImportedFiles` calls `add` and shows the files it gives back as left out.
 */
import { useTranslation } from '#page/i18n/index.ts';
import { LIMITS, type WorkflowMediaFile, type WorkflowStep } from '../../document/workflow.ts';
import { deleteWorkflowArtifacts, saveWorkflowMedia } from '../../document/artifacts.ts';
import { ImportedFiles } from './imported-files.tsx';
import { SettingNote } from './setting.tsx';
import type { StepSettingsProps } from './workflow-inputs.tsx';

const AUDIO_ACCEPT = '.wav,.mp3,.m4a,.ogg,.flac,.webm';

const mediaOf = ({ media = [] }: WorkflowStep) => media;

/**
 * Saves the files one after another and gives either all of them or none: a failure, or `isWanted`
 * turning false, deletes what was stored and throws.
 */
async function storeClips(files: readonly File[], isWanted: () => boolean): Promise<WorkflowMediaFile[]> {
  const stored: WorkflowMediaFile[] = [];
  try {
    for (const file of files) {
      const name = file.name.slice(0, LIMITS.name);
      const clip = { id: crypto.randomUUID(), name, type: file.type, size: file.size };
      // Listed before it is saved, so the clean-up also covers a file whose saving broke off.
      stored.push(clip);
      await saveWorkflowMedia(clip.id, file);
      if (!isWanted()) throw new Error('Nobody waits for these clips any more');
    }
    return stored;
  } catch (error) {
    // A failing clean-up is swallowed, so the caller gets the error that led here.
    await deleteWorkflowArtifacts({ media: stored.map(({ id }) => id), runs: [] }).catch(() => undefined);
    throw error;
  }
}

/** The recordings that a workflow begins with. */
export function Clips({ step, onChange }: StepSettingsProps) {
  const { t } = useTranslation();
  const clips = mediaOf(step);

  async function add(files: readonly File[], isShown: () => boolean) {
    // Unsuitable sizes drop out before the room is counted, so they take no place: with a limit of
    // 5 and 3 clips present, the first 2 suitable files are taken.
    const fitting = files
      .filter(({ size }) => size > 0 && size <= LIMITS.mediaBytes)
      .slice(0, LIMITS.inputs - clips.length);
    const added = await storeClips(fitting, isShown);
    // Saving takes time, so the clips are appended to the media of the step as it is by then.
    if (added.length > 0) onChange((now) => ({ media: [...mediaOf(now), ...added] }));
    return files.filter((file) => !fitting.includes(file));
  }

  return (
    <>
      <SettingNote>{t('workflowRun.audio_hint')}</SettingNote>
      <ImportedFiles
        names={clips.map(({ name }) => name)}
        accept={AUDIO_ACCEPT}
        importLabel={t('workflowRun.add_audio')}
        failure={t('workflowRun.invalid_media')}
        holdsWhileImporting
        onRemove={(index) => onChange((now) => ({ media: mediaOf(now).toSpliced(index, 1) }))}
        onImport={add}
      />
    </>
  );
}
