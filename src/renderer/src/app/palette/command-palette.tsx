import { useEffect, useEffectEvent, useState } from 'react';
import { Dialog, DialogContent } from '#page/components/ui/dialog.tsx';
import { COMMANDS_EVENT } from '#page/components/workspace/workspace-header.tsx';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';
import { isImeComposing } from '#page/lib/ime.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { CommandPanel, EMPTY_SEARCH } from './command-panel.tsx';
import { KeyboardCheatsheet } from './keyboard-cheatsheet.tsx';
import { useCommandSources } from './use-command-sources.ts';

/** Whether a key pressed there writes something. */
const takesText = (target: EventTarget | null): boolean =>
  target instanceof HTMLElement &&
  (target.isContentEditable ||
    target.matches('textarea, input:not([type="checkbox"], [type="radio"], [type="range"], [type="file"])'));

/** Everything in the studio, a few letters away; and the list of all keys. */
export function CommandPalette() {
  const { navigate } = usePages();
  const [open, setOpen] = useState(false);
  const [search, setSearch] = useState(EMPTY_SEARCH);
  const sources = useCommandSources();
  const [sheetOpen, setSheetOpen] = useState(false);

  const show = () => {
    setSearch(EMPTY_SEARCH);
    setOpen(true);
  };
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    if (isImeComposing(event) || event.repeat) return;
    if (event.key === '?' && !takesText(event.target)) {
      event.preventDefault();
      setOpen(false);
      setSheetOpen(!sheetOpen);
    } else if (event.ctrlKey || event.metaKey) {
      if (event.key.toLowerCase() === 'k') {
        event.preventDefault();
        show();
      } else if (event.key === ',') {
        event.preventDefault();
        runRendererTask('Keyboard navigation to settings', () => navigate('/settings'));
      }
    }
  });
  const onAsked = useEffectEvent(show);
  useEffect(() => {
    const press = (event: KeyboardEvent) => onKeyDown(event);
    const ask = () => onAsked();
    window.addEventListener('keydown', press);
    window.addEventListener(COMMANDS_EVENT, ask);
    return () => {
      window.removeEventListener('keydown', press);
      window.removeEventListener(COMMANDS_EVENT, ask);
    };
  }, []);

  return (
    <>
      <Dialog open={open && sources !== undefined} onOpenChange={(next) => setOpen(next)}>
        {/* Its upper edge stays where it is while the list grows shorter. */}
        <DialogContent
          showCloseButton={false}
          className="mt-[max(1rem,18dvh)] mb-auto gap-0 overflow-hidden p-0 sm:max-w-xl"
        >
          <CommandPanel
            sources={sources ?? []}
            search={search}
            onSearch={setSearch}
            close={() => setOpen(false)}
            openCheatsheet={() => setSheetOpen(true)}
          />
        </DialogContent>
      </Dialog>
      <KeyboardCheatsheet open={sheetOpen} onOpenChange={setSheetOpen} />
    </>
  );
}
