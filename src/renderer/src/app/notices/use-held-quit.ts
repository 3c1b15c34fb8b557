import { useEffect, useRef, useState } from 'react';
import { getBridge } from '#page/lib/bridge.ts';
import { saveNow } from '#page/lib/storage/page-storage.ts';

/**
 * Holds a quit back that would lose what was typed, until there is an answer. Once all is saved after all, the
 * application quits as it was told to.
 */
export function useHeldQuit(failing: boolean) {
  const [held, setHeld] = useState(false);
  const answered = useRef(false);
  useEffect(
    () =>
      getBridge()?.app.onPersistenceFlush(async () => {
        const quits = answered.current || (await saveNow());
        setHeld(!quits);
        return quits;
      }),
    [],
  );
  useEffect(() => {
    if (held && !failing) getBridge()?.window.close();
  }, [held, failing]);

  return {
    held,
    stay: () => setHeld(false),
    quit: () => {
      answered.current = true;
      getBridge()?.window.close();
    },
  };
}
