import { Pencil } from 'lucide-react';
import { useState } from 'react';
import { WorkspaceHeader } from '#page/components/workspace/workspace-header.tsx';
import { WorkspacePane } from '#page/components/workspace/workspace-pane.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { setWorkspace, useWorkspace } from '#page/lib/layout/workspace-layout.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import { SavedVoices } from '#page/speech/library/saved-voices.tsx';
import { WaysToVoices } from '#page/speech/library/ways-to-voices.tsx';
import { EditProfile } from '#page/speech/voices/edit-profile.tsx';

const close = () => setWorkspace({ editingProfileId: null });

/** All saved voices, to look through and to look after. */
export function SavedVoicesPage() {
  const { t } = useTranslation();
  const [box, setBox] = useState<HTMLElement | null>(null);
  const { editingProfileId } = useWorkspace();
  const { data: profiles } = useProfiles();
  const edited = profiles?.find(({ id }) => id === editingProfileId);
  return (
    <div className="flex min-h-0 flex-1">
      <div className="flex min-w-0 flex-1 flex-col">
        <WorkspaceHeader>
          <h1 className="me-auto">{t('clone.saved_profiles')}</h1>
          <WaysToVoices compact />
        </WorkspaceHeader>
        <div ref={setBox} className="min-h-0 flex-1 overflow-y-auto px-3">
          <SavedVoices library scrollBox={box} />
        </div>
      </div>
      {edited && (
        <WorkspacePane layout="editor" title={t('paneActions.edit')} icon={<Pencil />} onClose={close}>
          <EditProfile key={edited.id} profile={edited} onDone={close} />
        </WorkspacePane>
      )}
    </div>
  );
}
