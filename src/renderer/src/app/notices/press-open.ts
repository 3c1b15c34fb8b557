import { useEffect } from 'react';
import { tr } from '#page/i18n/index.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { toast } from '#page/lib/toast.ts';

/**
 * Without a program for dialogs the browser's own one opens, which takes Enter and a double click on a file for
 * "Cancel". Fields hear of a cancel from that one alone.
 */
export function PressOpen(): null {
  useEffect(() => {
    if (!getBridge()) return;
    const told = new AbortController();
    const onCancel = ({ target }: Event) => {
      if (!(target instanceof HTMLInputElement) || target.type !== 'file') return;
      told.abort();
      toast.info(tr('app.press_open'), { description: tr('reason.no_dialogs'), duration: 0 });
    };
    document.addEventListener('cancel', onCancel, { signal: told.signal });
    return () => told.abort();
  }, []);
  return null;
}
