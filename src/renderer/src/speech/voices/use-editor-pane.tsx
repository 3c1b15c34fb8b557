import { Pencil } from 'lucide-react';
import { useEffect, useState, type ReactElement } from 'react';
import { WorkspacePane } from '#page/components/workspace/workspace-pane.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { setWorkspace, useWorkspace } from '#page/lib/layout/workspace-layout.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import { EditProfile } from './edit-profile.tsx';

const close = () => setWorkspace({ editingProfileId: null });

/** The saved voice that is being edited, beside the page. It goes with the page. */
export function useEditorPane(): ReactElement | null {
  const { t } = useTranslation();
  const { editingProfileId } = useWorkspace();
  const { data: profiles } = useProfiles();
  useEffect(() => close, []);
  const listed = profiles?.find(({ id }) => id === editingProfileId);
  const [last, setLast] = useState(listed);
  if (listed && listed !== last) setLast(listed);
  // One that is deleted elsewhere may leave unsaved words behind.
  const edited = listed ?? (last?.id === editingProfileId ? last : undefined);
  if (!edited) return null;
  return (
    <WorkspacePane layout="editor" title={t('paneActions.edit')} icon={<Pencil />} onClose={close}>
      <EditProfile key={edited.id} profile={edited} deleted={profiles !== undefined && !listed} onDone={close} />
    </WorkspacePane>
  );
}
