import type { OndrelleBridge } from '#bridge/table.ts';
import { keepShortcut } from '#page/lib/dictation/native-shortcut.ts';
import type { ShortcutState } from '#shared/wire/desktop.ts';

export type ShortcutHost = Pick<OndrelleBridge['capture'], 'getShortcut' | 'setShortcut'>;

/** The dictation key, which the host keeps. `settled` is what it was when it was last shared, if it ever was. */
export function shareShortcut(host: ShortcutHost, settled: string | undefined) {
  let shared = settled;
  /** What the host kept in place of a key from another device. */
  let kept: string | undefined;

  return {
    async apply(accelerator: string): Promise<void> {
      if (accelerator === shared) return;
      shared = accelerator;
      // A key that another program has is no reason to take it from the other devices.
      const state = await host.setShortcut(accelerator).catch(() => host.getShortcut().catch(() => undefined));
      kept = state && !(state.active && state.accelerator === accelerator) ? state.accelerator : undefined;
      if (state) keepShortcut(state);
    },

    /** The key that somebody has chosen here since; undefined when nobody has. */
    async changed(): Promise<Pick<ShortcutState, 'accelerator' | 'chosenAt'> | undefined> {
      const state = await host.getShortcut().catch(() => undefined);
      if (!state?.active || !state.accelerator || [shared, kept].includes(state.accelerator)) return undefined;
      kept = undefined;
      shared = state.accelerator;
      return state;
    },

    get settled(): string | undefined {
      return kept ?? shared;
    },
  };
}
