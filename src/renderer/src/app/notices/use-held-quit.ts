import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import { useStore } from 'zustand';
import { endWork } from '#page/lib/backend/activities.ts';
import { findRunningWork, keepCounting, NO_WORK, type RunningWork } from '#page/lib/backend/running-work.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';
import { saveNow } from '#page/lib/storage/page-storage.ts';
import { saveTroubleStore } from '#page/lib/storage/save-trouble.ts';
import { restartIntoUpdate } from '#page/lib/updates/restart.ts';

interface HeldQuit {
  /** Nobody has answered yet. */
  asking: boolean;
  /** How the application was told to end; or only its window, while the backend goes on. */
  end: 'quit' | 'restart' | 'window';
  /** What was done last doesn't reach the disk. */
  unsaved: boolean;
  /** What other devices and programs have at work. */
  elsewhere: RunningWork['elsewhere'];
}

/** Together with the last save less than the host waits for an answer. */
const ANSWER_MS = 1500;

/**
 * Holds back a quit that would lose what was done last, or cut off work, until there is an answer. A restart into an
 * update has asked about the work already, and behind a signal, such as at the end of the session, nobody may be there
 * to answer that. Once all is saved after all, the application goes on to end as it was told to.
 */
export function useHeldQuit(cutsOffWork: Readonly<Record<'quit' | 'window', boolean>>) {
  const trouble = useStore(saveTroubleStore);
  const [held, setHeld] = useState<HeldQuit>({ asking: false, end: 'quit', unsaved: false, elsewhere: [] });
  const stay = () => setHeld((last) => ({ ...last, asking: false }));
  const answered = useRef(false);
  const endAs = useCallback((end: HeldQuit['end']) => {
    if (end !== 'restart') return getBridge()?.window.close();
    runRendererTask('Restart to update', async () => {
      await restartIntoUpdate();
      // Still here: the update was gone, and the next quit has to ask again.
      answered.current = false;
    });
  }, []);
  const mayEnd = useEffectEvent(async (end: HeldQuit['end'], bySignal: boolean) => {
    if (!answered.current) {
      const cutsOff = end !== 'restart' && !bySignal && cutsOffWork[end];
      const [saved, { elsewhere }] = await Promise.all([
        saveNow(),
        end === 'quit' && !bySignal && !cutsOff ? findRunningWork(ANSWER_MS) : NO_WORK,
      ]);
      const asking = !saved || cutsOff || elsewhere.length > 0;
      if (asking) {
        setHeld({ asking, end, unsaved: !saved, elsewhere });
        return false;
      }
      stay();
    }
    await endWork();
    return true;
  });
  useEffect(
    () =>
      getBridge()?.app.onPersistenceFlush((restarts, bySignal, backendStays) =>
        mayEnd(restarts ? 'restart' : backendStays ? 'window' : 'quit', bySignal),
      ),
    [],
  );
  const asksElsewhere = held.asking && held.end === 'quit';
  useEffect(
    () => (asksElsewhere ? keepCounting(({ elsewhere }) => setHeld((last) => ({ ...last, elsewhere }))) : undefined),
    [asksElsewhere],
  );
  useEffect(() => {
    if (held.asking && held.unsaved && !trouble) endAs(held.end);
  }, [held, trouble, endAs]);

  return {
    held,
    /** The disk may still take what is unsaved. */
    isSlow: trouble === 'slow',
    stay,
    quit: () => {
      answered.current = true;
      endAs(held.end);
    },
  };
}
