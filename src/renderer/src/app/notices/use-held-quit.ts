import { useCallback, useEffect, useRef, useState } from 'react';
import { getBridge } from '#page/lib/bridge.ts';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';
import { saveNow } from '#page/lib/storage/page-storage.ts';
import { restartIntoUpdate } from '#page/lib/updates/restart.ts';

type End = 'quit' | 'restart';

/**
 * Holds a quit back that would lose what was typed, until there is an answer. Once all is saved after all, the
 * application quits, or restarts, as it was told to.
 */
export function useHeldQuit(failing: boolean) {
  const [held, setHeld] = useState<End | null>(null);
  const answered = useRef(false);
  const endAs = useCallback((end: End) => {
    if (end === 'quit') return getBridge()?.window.close();
    runRendererTask('Restart to update', async () => {
      await restartIntoUpdate();
      // Still here: the update was gone, and the next quit has to ask again.
      answered.current = false;
    });
  }, []);
  useEffect(
    () =>
      getBridge()?.app.onPersistenceFlush(async (restarts) => {
        const ends = answered.current || (await saveNow());
        setHeld(ends ? null : restarts ? 'restart' : 'quit');
        return ends;
      }),
    [],
  );
  useEffect(() => {
    if (held && !failing) endAs(held);
  }, [held, failing, endAs]);

  return {
    held: held !== null,
    stay: () => setHeld(null),
    quit: () => {
      answered.current = true;
      endAs(held ?? 'quit');
    },
  };
}
