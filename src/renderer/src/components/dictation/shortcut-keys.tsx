import { Kbd, KbdGroup } from '#page/components/ui/kbd.tsx';
import { shortcutKeys } from '#page/lib/dictation/shortcut-text.ts';

/** The keys of a shortcut, as they look on this computer's keyboard. */
export const ShortcutKeys = ({ accelerator, className }: { accelerator: string; className?: string | undefined }) => (
  <KbdGroup className={className}>
    {shortcutKeys(accelerator).map((key) => (
      <Kbd key={key}>{key}</Kbd>
    ))}
  </KbdGroup>
);
