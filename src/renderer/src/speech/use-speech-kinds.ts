import { useMemo } from 'react';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import type { HistoryTake } from '#page/lib/takes/history.ts';
import type { VoiceProfile } from '#page/lib/voices/profile-requests.ts';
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
}

/** What can be done with a saved voice or an earlier take, whatever kind it is of. */
export function useSpeechKinds(): SpeechKinds {
  const { navigate, hasPage } = usePages();
  return useMemo(() => {
    const kinds = (Object.keys(speechKinds) as SpeechKind[]).filter((kind) => hasPage(speechKinds[kind].path));
    const goTo = ({ path }: KindRow, task: string, prepare: () => void) =>
      runRendererTask(task, () => {
        prepare();
        return navigate(path);
      });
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
    };
  }, [navigate, hasPage]);
}
