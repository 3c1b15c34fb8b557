import { History } from 'lucide-react';
import type { ReactElement } from 'react';
import { WorkspacePane } from '#page/components/workspace/workspace-pane.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { kindOfTake, type SpeechKind } from '../speech-kinds.ts';
import { TakeDetails } from '../takes/take-details.tsx';
import { openTake, useSelectedTake } from '../takes/take-memory.ts';
import { useEditorPane } from '../voices/use-editor-pane.tsx';

/** What was opened from the library beside a workspace: a voice to edit, or else an earlier take of its kind. */
export function useLibraryPane(kind: SpeechKind): ReactElement | null {
  const { t } = useTranslation();
  const editor = useEditorPane();
  const take = useSelectedTake();
  if (editor) return editor;
  if (!take || kindOfTake(take) !== kind) return null;
  return (
    <WorkspacePane title={t('clone.history_title')} icon={<History />} onClose={() => openTake(null)}>
      <TakeDetails key={take.id} item={take} />
    </WorkspacePane>
  );
}
