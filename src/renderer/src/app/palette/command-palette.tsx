import { useState } from 'react';
import { useStore } from 'zustand';
import { Dialog, DialogContent } from '#page/components/ui/dialog.tsx';
import { closePalette, paletteStore } from '#page/lib/palette-state.ts';
import { CommandPanel } from './command-panel.tsx';
import { KeyboardCheatsheet } from './keyboard-cheatsheet.tsx';
import { useCommandSources } from './use-command-sources.ts';

/** Everything in the studio, a few letters away; and the list of all keys. */
export function CommandPalette() {
  const { open } = useStore(paletteStore);
  const sources = useCommandSources();
  const [shown, setShown] = useState({ open, times: 0 });
  if (shown.open !== open) setShown({ open, times: shown.times + (open ? 1 : 0) });
  return (
    <>
      {/* Anew each time: opened again while it fades away, it would still hold the last search. */}
      <Dialog
        key={shown.times}
        open={open === 'commands' && sources !== undefined}
        onOpenChange={() => closePalette('commands')}
      >
        {/* Its upper edge stays where it is while the list grows shorter. */}
        <DialogContent
          showCloseButton={false}
          className="mt-[max(1rem,18dvh)] mb-auto gap-0 overflow-hidden p-0 sm:max-w-xl"
        >
          <CommandPanel sources={sources ?? []} />
        </DialogContent>
      </Dialog>
      <KeyboardCheatsheet open={open === 'keys'} onOpenChange={() => closePalette('keys')} />
    </>
  );
}
