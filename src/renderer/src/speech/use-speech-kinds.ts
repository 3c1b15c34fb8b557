import { useMemo } from 'react';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';
import { setWorkspace } from '#page/lib/layout/workspace-layout.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import type { HistoryTake } from '#shared/wire/takes.ts';
import { kindOfTake, speechKinds, type KindRow, type SpeechKind } from './speech-kinds.ts';
import { openTake } from './takes/take-memory.ts';

interface SpeechKinds {
  /** Those that have a workspace here. */
  kinds: readonly SpeechKind[];
  isListed: (take: HistoryTake) => boolean;
  /** Each goes to the workspace that the voice or take belongs to. */
  chooseVoice: (voice: VoiceProfile) => void;
  showTake: (take: HistoryTake) => void;
  reuseTake: (take: HistoryTake) => void;
  /** These two show something beside a workspace: the one that is open, if it has a library, or else their own. */
  editVoice: (voice: VoiceProfile) => void;
  showRecentTakes: () => void;
}

/** What can be done with a saved voice or an earlier take, whatever kind it is of. */
export function useSpeechKinds(): SpeechKinds {
  const { navigate, hasPage, isShown } = usePages();
  return useMemo(() => {
    const kinds = (Object.keys(speechKinds) as SpeechKind[]).filter((kind) => hasPage(speechKinds[kind].path));
    const goTo = ({ path }: KindRow, task: string, prepare: () => void) =>
      runRendererTask(task, () => {
        prepare();
        return navigate(path);
      });
    const besideWorkspace = (kind: SpeechKind, task: string, prepare: () => void) => {
      const open = kinds.find((one) => isShown(speechKinds[one].path));
      goTo(speechKinds[open ?? kind], task, prepare);
    };
    const rowOf = (take: HistoryTake) => speechKinds[kindOfTake(take) ?? 'clone'];
    return {
      kinds,
      isListed: (take) => kinds.some((kind) => kind === kindOfTake(take)),
      chooseVoice(voice) {
        const row = speechKinds[voice.kind];
        goTo(row, row.tasks.reuse, () => row.chooseVoice?.(voice));
      },
      showTake(take) {
        const row = rowOf(take);
        goTo(row, row.tasks.open, () => openTake(take));
      },
      reuseTake(take) {
        const row = rowOf(take);
        goTo(row, row.tasks.reuse, () => row.reuseTake?.(take));
      },
      editVoice: ({ id, kind }) =>
        besideWorkspace(kind, 'Edit saved voice', () => {
          openTake(null);
          setWorkspace({ editingProfileId: id, panel: null });
        }),
      showRecentTakes: () =>
        besideWorkspace(kinds[0] ?? 'clone', 'Show recent takes', () =>
          setWorkspace({ libraryOpen: true, libraryTab: 'takes' }),
        ),
    };
  }, [navigate, hasPage, isShown]);
}
