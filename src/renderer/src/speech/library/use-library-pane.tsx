import { History, Pencil } from 'lucide-react';
import type { ReactElement } from 'react';
import { WorkspacePane } from '#page/components/workspace/workspace-pane.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { setWorkspace, useWorkspace } from '#page/lib/layout/workspace-layout.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import { kindOfTake, type SpeechKind } from '../speech-kinds.ts';
import { TakeDetails } from '../takes/take-details.tsx';
import { openTake, useSelectedTake } from '../takes/take-memory.ts';
import { EditProfile } from '../voices/edit-profile.tsx';

/** What was opened from the library beside a workspace: a voice to edit, or else an earlier take of its kind. */
export function useLibraryPane(kind: SpeechKind): ReactElement | null {
  const { t } = useTranslation();
  const { editingProfileId } = useWorkspace();
  const take = useSelectedTake();
  const { data: profiles } = useProfiles();
  const edited = profiles?.find(({ id }) => id === editingProfileId);
  if (edited) {
    const close = () => setWorkspace({ editingProfileId: null });
    return (
      <WorkspacePane layout="editor" title={t('paneActions.edit')} icon={<Pencil />} onClose={close}>
        <EditProfile key={edited.id} profile={edited} onDone={close} />
      </WorkspacePane>
    );
  }
  if (!take || kindOfTake(take) !== kind) return null;
  return (
    <WorkspacePane title={t('clone.history_title')} icon={<History />} onClose={() => openTake(null)}>
      <TakeDetails key={take.id} item={take} />
    </WorkspacePane>
  );
}
